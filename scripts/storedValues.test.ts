/*
 * Checks that assignments are typed by the field's initial value: `ms` stays a text, while `true`
 * is parsed into a boolean.
 */
import { expect, test } from 'vitest';
import { valuesOfAssignments } from './storedValues';

test('reads store values from the command line, and refuses unknown and sealed ones', () => {
  const args = ['generalSetting.language=ms', 'generalSetting.isEnabled_promoCode=true'];
  expect(valuesOfAssignments(args)).toEqual({ generalSetting: { language: 'ms', isEnabled_promoCode: true } });
  // The message must quote the assignment that was refused.
  for (const wrong of ['generalSetting.colour=red', 'language=ms', 'kds.deviceMode=kds']) {
    expect(() => valuesOfAssignments([wrong])).toThrow(wrong);
  }
});
