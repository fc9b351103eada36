// Reads ESC/POS as a printer would. It shares no code with the terminal, whose bytes it is there to judge.

interface TextStyle {
  isBold: boolean;
  /** 1 is the normal size. */
  width: number;
  height: number;
}

export type Alignment = 'left' | 'centre' | 'right';

export type Printed =
  | ({ kind: 'line'; text: string; align: Alignment } & TextStyle)
  | { kind: 'raster'; align: Alignment; bytesPerRow: number; height: number; rows: Uint8Array }
  | { kind: 'qr'; align: Alignment; data: string; moduleSize: number; level: string }
  | { kind: 'cut' }
  | { kind: 'drawer' };

interface EscPosReading {
  /** Every command by its name, with its small arguments: "ESC a 1". Line ends are not listed. */
  commands: string[];
  printed: Printed[];
}

const [LF, CR, DLE, ESC, FS, GS] = [0x0a, 0x0d, 0x10, 0x1b, 0x1c, 0x1d];
const PREFIXES = new Map([
  [DLE, 'DLE'],
  [ESC, 'ESC'],
  [FS, 'FS'],
  [GS, 'GS'],
]);
const ALIGNMENTS: Alignment[] = ['left', 'centre', 'right'];
/**
 * Shared by every reset, so restyle replaces the style with a changed copy and never writes to
 * this object.
 */
const PLAIN: TextStyle = { isBold: false, width: 1, height: 1 };

class Reader implements EscPosReading {
  readonly commands: string[] = [];
  readonly printed: Printed[] = [];
  private position = 0;
  private pending: number[] = [];
  private style = PLAIN;
  private align: Alignment = 'left';
  private isChinese = false;
  private qr = { data: '', moduleSize: 3, level: 'L' };

  /**
   * The whole reading happens here: printable bytes gather in pending, a line feed prints them,
   * and other control bytes except a carriage return start a command.
   */
  constructor(private readonly bytes: Uint8Array) {
    while (this.position < bytes.length) {
      const byte = this.next();
      if (byte === LF) this.feed();
      else if (byte >= 0x20 && byte !== 0x7f) this.pending.push(byte);
      else if (byte !== CR) this.commands.push(this.obey(byte));
    }
  }

  /**
   * Past the end it gives 0 and still moves on, so a command that is cut short reads zeros and the
   * loop ends.
   */
  private next(): number {
    return this.bytes[this.position++] ?? 0;
  }

  private take(count: number): Uint8Array {
    this.position += count;
    return this.bytes.subarray(this.position - count, this.position);
  }

  /**
   * Low byte first: 0x2c 0x01 gives 44 + 256 = 300. The left call has to run first.
   */
  private length(): number {
    return this.next() + 256 * this.next();
  }

  /** Text that no line feed follows is never printed. */
  private feed(): void {
    // The splice empties pending as it hands the bytes over. Decoding waits for the whole line
    // because a GBK character takes two bytes.
    const text = new TextDecoder(this.isChinese ? 'gbk' : 'latin1').decode(Uint8Array.from(this.pending.splice(0)));
    this.printed.push({ kind: 'line', text, align: this.align, ...this.style });
  }

  private obey(first: number): string {
    const prefix = PREFIXES.get(first);
    if (!prefix) return `unknown ${first}`;
    const code = this.next();
    const name = `${prefix} ${code === 0x04 ? 'EOT' : String.fromCharCode(code)}`;
    const details = this.carryOut(name);
    // An empty list still counts as known, so "ESC @" is listed by its name alone. Only undefined
    // makes a command unknown, and the bytes after it are then read as ordinary input.
    return details ? [name, ...details].join(' ') : `unknown ${name}`;
  }

  /** Gives the arguments worth listing, or nothing for a command that this printer does not know. */
  private carryOut(name: string): number[] | undefined {
    switch (name) {
      case 'ESC @':
        [this.pending, this.style, this.align, this.isChinese] = [[], PLAIN, 'left', false];
        return [];
      case 'FS &':
        this.isChinese = true;
        return [];
      case 'ESC R':
      case 'DLE EOT':
      case 'GS r':
        return [this.next()];
      case 'ESC a':
      case 'ESC E':
      case 'GS !':
        return [this.restyle(name, this.next())];
      case 'GS V':
        this.printed.push({ kind: 'cut' });
        // The mode is only peeked at, so that take still lists it. From 65 up a feed length
        // follows it, which makes two bytes instead of one.
        return [...this.take((this.bytes[this.position] ?? 0) >= 65 ? 2 : 1)];
      case 'ESC p':
        this.printed.push({ kind: 'drawer' });
        return [...this.take(3)];
      case 'GS v': {
        // Two bytes stand before the sizes. With 48 bytes per row and a height of 200, the next
        // 9600 bytes are image data and must not be read as text or commands.
        this.take(2);
        const [bytesPerRow, height] = [this.length(), this.length()];
        const rows = this.take(bytesPerRow * height);
        this.printed.push({ kind: 'raster', align: this.align, bytesPerRow, height, rows });
        return [];
      }
      case 'GS (':
        this.next();
        return [this.qrFunction(this.take(this.length()))];
      default:
        return undefined;
    }
  }

  private restyle(name: string, value: number): number {
    // The mask lets digits serve as well as numbers: 1 and 0x31 both give 'centre'. A masked value
    // of 3 falls back to 'left'.
    if (name === 'ESC a') this.align = ALIGNMENTS[value & 3] ?? 'left';
    else if (name === 'ESC E') this.style = { ...this.style, isBold: value % 2 === 1 };
    else this.style = { ...this.style, width: (value >> 4) + 1, height: (value & 15) + 1 };
    return value;
  }

  private qrFunction(body: Uint8Array): number {
    const [, code = 0, value = 0] = body;
    if (code === 0x43) this.qr.moduleSize = value;
    if (code === 0x45) this.qr.level = 'LMQH'.charAt(value - 0x30);
    if (code === 0x50) this.qr.data = new TextDecoder().decode(body.subarray(3));
    // Prints what the earlier functions stored, so data and settings have to come first. The
    // spread copies them, and later changes leave this code alone.
    if (code === 0x51) this.printed.push({ kind: 'qr', align: this.align, ...this.qr });
    return code;
  }
}

export function readEscPos(bytes: Uint8Array): EscPosReading {
  const { commands, printed } = new Reader(bytes);
  return { commands, printed };
}
