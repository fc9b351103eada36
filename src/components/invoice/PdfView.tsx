import { type ReactNode, type SyntheticEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { appFileSystem, toPageUrl } from '@/core/desktop';
import styles from './invoice.module.css';

/** The viewer's own toolbar would lead to the browser's download and print. */
const PAGES_ONLY = '#toolbar=0&navpanes=0&view=FitH';
/** For a browser whose viewer does not say when it has the pages. */
const LONGEST_START_MS = 5000;

type Viewer = HTMLEmbedElement & { postMessage?(message: { type: string }): void };

interface PdfViewProps {
  /** A local file's path or address. */
  source: string;
  /** Covers the viewer, which is black for the seconds that it takes to start. */
  placeholder: ReactNode;
  onLoadComplete: () => void;
  onError: (error: Error) => void;
}

/** A PDF file in the browser's own viewer. */
export function PdfView({ source, placeholder, onLoadComplete, onError }: PdfViewProps) {
  const view = useRef<HTMLDivElement>(null);
  const [hasPages, setHasPages] = useState(false);

  useEffect(() => {
    // After a click into the viewer no key would reach the page, Escape included.
    const takeFocusBack = () =>
      setTimeout(() => view.current?.contains(document.activeElement) && view.current.focus({ preventScroll: true }));
    window.addEventListener('blur', takeFocusBack);
    return () => window.removeEventListener('blur', takeFocusBack);
  }, []);

  const fail = () => onError(new Error('Could not open the PDF'));
  const onStarted = useEffectEvent((isReadable: boolean) => {
    if (!isReadable) return fail();
    setHasPages(true);
    onLoadComplete();
  });

  useEffect(() => {
    const timer = setTimeout(() => onStarted(true), LONGEST_START_MS);
    const hear = ({ data }: MessageEvent) => data?.type === 'documentLoaded' && onStarted(data.load_state !== 'failed');
    window.addEventListener('message', hear);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('message', hear);
    };
  }, []);

  async function greet({ currentTarget }: SyntheticEvent<Viewer>) {
    // The viewer reports only to a page that has spoken to it, which cannot be done through an iframe.
    currentTarget.postMessage?.({ type: 'initialize' });
    // "Loaded" is said of a missing file as well.
    const exists = await appFileSystem.exists(source);
    if (view.current && !exists) fail();
  }

  return (
    <div ref={view} tabIndex={-1} className={styles.viewer} aria-busy={!hasPages}>
      <embed type="application/pdf" title="PDF" tabIndex={-1} src={toPageUrl(source) + PAGES_ONLY} onLoad={greet} />
      {!hasPages && <div className={styles.cover}>{placeholder}</div>}
    </div>
  );
}
