import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { AppIcon } from '.';

test.each([undefined, 'NoSuchIcon', 'constructor'])('the icon %j is drawn as an alert', (icon) => {
  // @ts-expect-error a name that came from stored data is not checked by the compiler
  const drawn = renderToStaticMarkup(<AppIcon icon={icon} size={30} color="#BA3030" />);
  expect(drawn).toBe(renderToStaticMarkup(<AppIcon icon="CircleAlert" size={30} color="#BA3030" />));
});
