import { type Printed, readEscPos } from './escPosReader';
import { isZpl, type LabelField, readZpl } from './zplReader';

interface Paper {
  commands: string[];
  /** Line by line, without blanks at the ends of lines, and with "[logo …]", "[QR …]", "[cut]" and "[drawer]". */
  text: string;
  /** The same behind a margin that tells how each line is set: centred (c), bold (b), wide (w), tall (t). */
  styledText: string;
}

function textOf(printed: Printed | LabelField): string {
  if (printed.kind === 'line' || printed.kind === 'text') return printed.text.trimEnd();
  if (printed.kind === 'raster') return `[picture ${printed.bytesPerRow * 8}x${printed.height}]`;
  return printed.kind === 'qr' ? `[QR ${printed.data}]` : `[${printed.kind}]`;
}

function marginOf(printed: Printed): string {
  const line = printed.kind === 'line' ? printed : { isBold: false, width: 1, height: 1 };
  const marks = ['align' in printed && printed.align === 'centre', line.isBold, line.width > 1, line.height > 1];
  return marks.map((isOn, index) => (isOn ? 'cbwt'.charAt(index) : '.')).join('');
}

/** What came out of the printer for the bytes of one connection, be they ESC/POS or ZPL. */
export function readPaper(bytes: Uint8Array): Paper {
  if (isZpl(bytes)) {
    const { commands, labels } = readZpl(bytes);
    const lines = (margin: (field: LabelField) => string) =>
      labels
        .flatMap((fields) => [...fields.map((field) => (margin(field) + textOf(field)).trimEnd()), '[cut]'])
        .join('\n');
    return {
      commands,
      text: lines(() => ''),
      styledText: lines((field) => `${[field.x, field.y, 'size' in field ? field.size : ''].join().padEnd(11)}|`),
    };
  }
  const { commands, printed } = readEscPos(bytes);
  const styledText = printed.map((each) => `${marginOf(each)}|${textOf(each)}`).join('\n');
  return { commands, text: printed.map(textOf).join('\n'), styledText };
}
