import { parseArgs } from 'node:util';
import { startStandins } from '@standins/index';

const { folder } = parseArgs({ options: { folder: { type: 'string' } } }).values;
const standins = await startStandins({ folder, pictures: true });
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, standins.stop);

const { backend, anonKey, realtime, realtimeSecret, demo, control } = standins;
const { email, password } = demo;
console.log(JSON.stringify({ backend, anonKey, realtime, realtimeSecret, email, password, control }));
