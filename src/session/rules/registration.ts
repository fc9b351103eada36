/*
 * Checks a registration form before it is sent and supplies the banner for each refusal. The
 * refusal type comes from the keys of the notices, so a new reason needs only a new entry.
 */
import type { AlertType } from '@/core/notices';
import type { TextKey } from '@/resources/texts';

export interface Registration {
  name: string;
  email: string;
  password: string;
}

export const REGISTRATION_NOTICES = {
  noName: { title: 'outletAuth.nameRequired', alertType: 'warn' },
  noEmail: { title: 'outletAuth.emailRequired', alertType: 'warn' },
  noPassword: { title: 'outletAuth.passwordRequired', alertType: 'warn' },
  mismatch: { title: 'outletAuth.passwordMismatch', alertType: 'error' },
  alreadyRegistered: { title: 'outletAuth.emailAlreadyRegistered', alertType: 'warn' },
} as const satisfies Record<string, { title: TextKey; alertType: AlertType }>;

/**
 * `flawOf` never returns "alreadyRegistered", since the form alone cannot show it.
 */
export type RegistrationRefusal = keyof typeof REGISTRATION_NOTICES;

/** The first thing that is wrong with the form. Blanks count in a password. */
export function flawOf({ name, email, password }: Registration, confirmation: string): RegistrationRefusal | undefined {
  if (!name.trim()) return 'noName';
  if (!email.trim()) return 'noEmail';
  // Unlike name and email this is not trimmed, so a single blank passes.
  if (!password) return 'noPassword';
  return password === confirmation ? undefined : 'mismatch';
}
