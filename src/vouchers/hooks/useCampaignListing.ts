import { useEffect, useMemo, useState } from 'react';
import { createVoucherFeed } from '@/checkout/operations/voucherFeed';
import { useTerminal } from '@/core/terminal';

/** The campaigns as they stand for the sale in progress. It applies none and leaves the store alone. */
export function useCampaignListing() {
  const terminal = useTerminal();
  const feed = useMemo(() => createVoucherFeed(terminal), [terminal]);
  const [view, setView] = useState(() => feed.view());
  useEffect(() => feed.start(() => setView(feed.view())), [feed]);
  return { ...view, fetchFromSupabase: feed.pull };
}
