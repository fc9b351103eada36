/*
 * Signs an outlet in by keyboard, and an operator in and out by taps.
 */
import type { Page } from 'playwright-core';
import { field, openTab, tap } from './anyScreen';

export async function signInOutlet(page: Page, { email, password }: { email: string; password: string }) {
  await field(page, 'Email').fill(email);
  await field(page, 'Password').fill(password);
  await page.keyboard.press('Enter');
}

/**
 * Spreading the PIN taps one key per character: "1234" becomes 1, 2, 3, 4, then "Login".
 */
export const logInOperator = (page: Page, pin: string) => tap(page, ...pin, 'Login');

export async function logOutOperator(page: Page) {
  await openTab(page, 'User');
  await tap(page, 'Logout', 'Confirm');
}
