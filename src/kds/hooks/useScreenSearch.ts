/*
 * Keeps the list of screens found so far, with isSearching as the switch of the search: setting it
 * to true runs the effect with an empty list, and a search that ends by itself sets it back.
 */
import { useEffect, useState } from 'react';
import { useTerminal } from '@/core/terminal';
import { findScreens, type ListedScreen } from '../operations/pairing';

/** Searches from the start, and stops when its component goes. */
export function useScreenSearch() {
  const terminal = useTerminal();
  const [screens, setScreens] = useState<readonly ListedScreen[]>([]);
  const [isSearching, setSearching] = useState(true);

  useEffect(() => {
    if (!isSearching) return;
    const search = new AbortController();
    setScreens([]);
    // An aborted search must not report its end: after a change of terminal its promise may settle
    // while the next search is already running.
    void findScreens(terminal, search.signal, setScreens).then(() => search.signal.aborted || setSearching(false));
    return () => search.abort();
  }, [terminal, isSearching]);

  return { screens, isSearching, searchAgain: () => setSearching(true) };
}
