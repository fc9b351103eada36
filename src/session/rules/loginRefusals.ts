/*
 * Names the reasons for turning somebody away at the PIN pad and ties each to a banner's title key
 * and alert type. `satisfies` makes a reason without a banner a compile error, and `as const`
 * keeps the exact literals.
 */
import type { AlertType } from '@/core/notices';
import type { TextKey } from '@/resources/texts';

export type PinRefusal = 'noPin' | 'notFound' | 'sharedPin' | 'wrongOutlet';
/**
 * A punch can fail only with a `PinRefusal`, as `clockPunch` declares.
 */
export type LoginRefusal = PinRefusal | 'attendanceOnly' | 'noTerminal';

/** The banner for each reason why somebody is turned away at the PIN pad. */
export const REFUSAL_NOTICES = {
  noPin: { title: 'userAuth.pleaseInputPinCode', alertType: 'warn' },
  notFound: { title: 'userAuth.invalidPinCode', alertType: 'error' },
  sharedPin: { title: 'attendance.sharedPin', alertType: 'error' },
  wrongOutlet: { title: 'userAuth.notAppliedToOutlet', alertType: 'error' },
  attendanceOnly: { title: 'attendance.attendanceOnlyLogin', alertType: 'error' },
  noTerminal: { title: 'userAuth.pleaseSelectPosId', alertType: 'warn' },
} as const satisfies Record<LoginRefusal, { title: TextKey; alertType: AlertType }>;
