import type { TextKey } from '@/resources/texts';

/** Why a till operation wrote nothing, and what staff are told. The texts may name the `till`. */
export const TILL_REFUSAL_TEXTS = {
  tillOff: 'till.settingOffHelp',
  noPos: 'userAuth.pleaseSelectPosId',
  notOpen: 'till.openTillFirst',
  alreadyClosed: 'till.alreadyClosed',
  resultChanged: 'till.resultChanged',
} as const satisfies Record<string, TextKey>;

export type TillRefusal = keyof typeof TILL_REFUSAL_TEXTS;

export type TillOutcome<Done> = ({ ok: true } & Done) | { ok: false; reason: TillRefusal };
