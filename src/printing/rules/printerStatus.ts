/** DLE EOT 1. A receipt printer answers it at once with its status; an office printer on the same port stays silent. */
export const PRINTER_STATUS_REQUEST = Uint8Array.of(0x10, 0x04, 0x01);

/** GS r 1. It waits its turn, so its answer says that all that was sent before it has been worked off. */
export const QUEUED_STATUS_REQUEST = Uint8Array.of(0x1d, 0x72, 0x01);

const AT_ONCE = 0x10;
const OFFLINE = 0x08;

/** Both kinds of answer are one byte, told apart by one bit. */
export const isQueuedAnswer = (status: number) => (status & AT_ONCE) === 0;

/** False without paper, or with the cover open. */
export const isOnline = (status: number) => (status & OFFLINE) === 0;
