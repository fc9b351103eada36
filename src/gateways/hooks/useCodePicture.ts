import { useEffect, useState } from 'react';
import { useTerminal } from '@/core/terminal';
import { fetchCodePicture } from '../operations/clients/requests';

const RETRY_MS = 3000;

/** The picture of a gateway's code as an address that the page may show. It is asked for until it has come. */
export function useCodePicture(address: string): { source?: string; hasFailed?: boolean } {
  const terminal = useTerminal();
  const [picture, setPicture] = useState<ReturnType<typeof useCodePicture>>({});

  useEffect(() => {
    let isWanted = true;
    let retry: ReturnType<typeof setTimeout> | undefined;
    async function load() {
      const source = await fetchCodePicture(terminal, address).catch(() => undefined);
      if (!isWanted) return;
      setPicture({ source, hasFailed: !source });
      if (!source) retry = setTimeout(load, RETRY_MS);
    }
    void load();
    return () => {
      isWanted = false;
      clearTimeout(retry);
    };
  }, [terminal, address]);

  return picture;
}
