/*
 * Picks a campaign's icon; null, undefined and unrecognised types get 'Tag'.
 */
import type { IconName } from '@/resources/icons';

export function campaignTypeIcon(campaignType: string | null | undefined): IconName {
  if (campaignType === 'cashback') return 'Wallet';
  return campaignType === 'points' ? 'Coins' : 'Tag';
}
