import { hasText, i18n } from './translator';

/** The status of a kitchen docket ("Voided Table") in capitals, translated where the catalogue knows it. */
export function printedStatusWord(status: string, language: string): string {
  const name = status
    .replace(/^./, (letter) => letter.toLowerCase())
    .replace(/\s+(\S?)/g, (_, letter: string) => letter.toUpperCase());
  const key = `printingStatus.${name}`;
  return (hasText(key) ? i18n.getFixedT(language)(key) : status).toUpperCase();
}
