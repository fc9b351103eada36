import { useEffect, useRef } from 'react';
import { appFileSystem, toPageUrl } from '@/core/desktop';
import styles from './invoice.module.css';

/** The viewer's own toolbar would lead to the browser's download and print. */
const PAGES_ONLY = '#toolbar=0&navpanes=0&view=FitH';

interface PdfViewProps {
  /** A local file's path or address. */
  source: string;
  onLoadComplete: () => void;
  onError: (error: Error) => void;
}

/** A PDF file in the browser's own viewer. */
export function PdfView({ source, onLoadComplete, onError }: PdfViewProps) {
  const view = useRef<HTMLDivElement>(null);

  useEffect(() => {
    // After a click into the frame no key would reach the page, Escape included.
    const takeFocusBack = () =>
      setTimeout(() => view.current?.contains(document.activeElement) && view.current.focus({ preventScroll: true }));
    window.addEventListener('blur', takeFocusBack);
    return () => window.removeEventListener('blur', takeFocusBack);
  }, []);

  // A frame says "loaded" for a missing file as well.
  async function report() {
    const exists = await appFileSystem.exists(source);
    if (!view.current) return;
    if (exists) onLoadComplete();
    else onError(new Error('Could not open the PDF'));
  }

  return (
    <div ref={view} tabIndex={-1} className={styles.viewer}>
      <iframe title="PDF" tabIndex={-1} src={toPageUrl(source) + PAGES_ONLY} onLoad={report} />
    </div>
  );
}
