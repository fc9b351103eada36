export function voucherIconName(campaignType: string | null | undefined): 'HandCoins' | 'Coins' | 'TicketPercent' {
  if (campaignType === 'cashback') return 'HandCoins';
  return campaignType === 'points' ? 'Coins' : 'TicketPercent';
}

/** A new list with the flagged elements behind the others, each group in the order it had. */
export function sortFlaggedLast<T>(list: readonly T[], isFlagged: (element: T) => boolean): T[] {
  return [...list.filter((element) => !isFlagged(element)), ...list.filter((element) => isFlagged(element))];
}
