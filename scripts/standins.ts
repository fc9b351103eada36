import { parseArgs } from 'node:util';
import { DEMO_PRINTER_RANGE, startStandins } from '@standins/index';

const { folder } = parseArgs({ options: { folder: { type: 'string' } } }).values;
const standins = await startStandins({ folder, pictures: true, printerRange: DEMO_PRINTER_RANGE });
// Each signal is caught once, so a second one of the same kind is not handled here.
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, standins.stop);

const { backend, anonKey, realtime, realtimeSecret, demo, control, papersPage, gateways } = standins;
const { email, password } = demo;
const printers = standins.printers();
console.log(
  JSON.stringify({
    backend,
    anonKey,
    realtime,
    realtimeSecret,
    email,
    password,
    control,
    printers,
    papersPage,
    gateways,
  }),
);
