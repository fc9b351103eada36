import { useEffect, useState } from 'react';
import { useTerminal } from '@/core/terminal';
import { forgetItemImageFile, knownItemImage, type PictureSource, resolveItemImage } from '../operations/itemImages';

/** One picture of one item: mount it anew for another. `source` is undefined while it is being resolved. */
export function useItemImage(itemId: string, fingerprint: string) {
  const terminal = useTerminal();
  const [source, setSource] = useState<PictureSource | undefined>(() =>
    fingerprint ? knownItemImage(terminal, { itemId, fingerprint }) : null,
  );
  const [hasRetried, setRetried] = useState(false);
  const isPending = source === undefined;

  useEffect(() => {
    if (!isPending) return;
    const asking = new AbortController();
    resolveItemImage(terminal, { itemId, fingerprint }, asking.signal).then(
      (resolved) => asking.signal.aborted || setSource(resolved),
      (error) => {
        console.warn('Item image: resolve failed', error);
        setSource(null);
      },
    );
    return () => asking.abort();
  }, [terminal, itemId, fingerprint, isPending]);

  /** A file that was deleted or damaged is written once more; after that the picture counts as none. */
  function onFailure() {
    void forgetItemImageFile(terminal, itemId);
    setSource(hasRetried ? null : undefined);
    setRetried(true);
  }

  return { source, onFailure };
}
