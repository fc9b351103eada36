// @vitest-environment happy-dom
import { render } from '@testing-library/react';
import { expect, it } from 'vitest';
import { VideoView, type VideoViewProps } from '.';

// The expected values are address, muted, autoplay and object fit. Without props the video has no
// address, is muted and starts by itself. In the file address, `%20` is decoded to a space and
// encoded again for the query.
it.each<[VideoViewProps, unknown[]]>([
  [{}, [null, true, true, 'cover']],
  [
    { source: { uri: 'file:///a%20b.mp4' }, resizeMode: 'stretch' },
    ['/app/local-file?path=%2Fa%20b.mp4', true, true, 'fill'],
  ],
  [
    { source: 'https://a/b.mp4', muted: false, paused: true, resizeMode: 'contain' },
    ['https://a/b.mp4', false, false, 'contain'],
  ],
])('shows %j', (props, expected) => {
  const video = render(<VideoView {...props} />).container.querySelector('video')!;
  expect([video.getAttribute('src'), video.muted, video.autoplay, video.style.objectFit]).toEqual(expected);
});
