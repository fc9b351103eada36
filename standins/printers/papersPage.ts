/*
 * Builds the HTML page that shows each printer's latest papers under buttons for its modes. A job
 * is searched for a drawer command, drawn as SVG and kept as markup, because the page's own script
 * fetches the whole page again every second. A button posts the printer's name and the chosen mode
 * in the query.
 */
import { escapeMarkup } from '../http';
import { drawPapers } from './picture';
import { type Job, PRINTER_MODES, type Printer, type PrinterMode } from './printer';
import { readPaper } from './reader';

const LATEST_JOBS = 12;

const MODE_LABELS: Record<PrinterMode, string> = {
  on: 'On',
  off: 'Off',
  silent: 'Reports no status',
  stopsReading: 'Jammed',
  oneAtATime: 'One job at a time',
  hangsUp: 'Hangs up',
  dies: 'Dies in mid-paper',
  paperOut: 'Out of paper',
  office: 'Office printer',
};

const STYLE = `
  body { margin: 0; padding: 20px; display: flex; gap: 24px; background: #2b2f36; color: #e8eaed; font: 14px sans-serif }
  section { flex: none; width: 344px }
  h2 { margin: 0; font-size: 18px }
  p { margin: 6px 0; color: #b4bac4 }
  figure { margin: 20px 0 0 }
  figcaption { color: #b4bac4 }
  figure > svg { display: block; max-width: 100%; height: auto; margin-top: 8px; box-shadow: 0 2px 8px #0008 }
  button { margin: 0 4px 4px 0; padding: 6px 10px; border: 0; border-radius: 6px; background: #444b56; color: inherit }
  button[aria-pressed=true] { background: #8ab4f8; color: #10131a }`;

/** Shows new papers as they come, without losing the place on the page. */
const SCRIPT = `
  let shown;
  setInterval(async () => {
    const page = await (await fetch(location.href)).text();
    if (page !== shown) document.body.replaceWith(new DOMParser().parseFromString(page, 'text/html').body);
    shown = page;
  }, 1000);`;

/**
 * Held weakly by job, so that a figure can go once nothing else holds its job.
 */
const figures = new WeakMap<Job, string>();

function figureOf(job: Job): string {
  // The arguments follow the name in a listed command, as in "ESC p 0 25 250", so only the start
  // is compared.
  const drawer = readPaper(job.bytes).commands.some((command) => command.startsWith('ESC p'));
  const caption = `${job.at.toLocaleTimeString()}${drawer ? ' · the drawer opens' : ''}`;
  return `<figure><figcaption>${caption}</figcaption>${drawPapers(job.bytes).join('')}</figure>`;
}

/**
 * Without this, each refresh would decode and draw every shown paper again.
 */
function keptFigureOf(job: Job): string {
  const figure = figures.get(job) ?? figureOf(job);
  figures.set(job, figure);
  return figure;
}

function sectionOf({ name, address, port, mode, papers }: Printer): string {
  const switches = PRINTER_MODES.map((each) => {
    // The parameters are encoded for the query first and then escaped for the attribute, where the
    // "&" between them would otherwise stand bare.
    const action = escapeMarkup(`?${new URLSearchParams({ printer: name, mode: each })}`);
    return `<button formaction="${action}" aria-pressed="${each === mode}">${MODE_LABELS[each]}</button>`;
  });
  // Papers come oldest first, so the last twelve are taken and turned round: of 15, the 15th down
  // to the 4th.
  const sheets = papers.slice(-LATEST_JOBS).reverse().map(keptFigureOf);
  return `<section><h2>${escapeMarkup(name)}</h2><p>${address}:${port}</p>
    <form method="post">${switches.join('')}</form>${sheets.join('') || '<p>Nothing printed yet.</p>'}</section>`;
}

/** A column for each printer, with its switches and its latest papers, the newest on top. */
export function papersPage(printers: readonly Printer[]): string {
  return `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>Papers</title>
    <style>${STYLE}</style><script>${SCRIPT}</script></head><body>${printers.map(sectionOf).join('')}</body></html>`;
}
