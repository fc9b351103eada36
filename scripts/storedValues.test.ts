import { expect, test } from 'vitest';
import { valuesOfArguments } from './storedValues';

test('reads store values from the command line, and refuses unknown and sealed ones', () => {
  const args = [
    '--development',
    '--set',
    'generalSetting.language=ms',
    '--set',
    'generalSetting.isEnabled_promoCode=true',
  ];
  expect(valuesOfArguments(args)).toEqual({ generalSetting: { language: 'ms', isEnabled_promoCode: true } });
  for (const wrong of ['generalSetting.colour=red', 'language=ms', 'kds.deviceMode=kds']) {
    expect(() => valuesOfArguments(['--set', wrong])).toThrow(wrong);
  }
});
