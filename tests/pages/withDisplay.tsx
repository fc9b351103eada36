// The application, and to the right of it the customer display.
import '../../renderer/styles';
import { startRoot } from '@/root/secondRoots';
import { startUp } from '@/root/startUp';

const container = document.getElementById('root')!;
container.style.width = '50%';
const terminal = await startUp(container);

const host = document.body.appendChild(document.createElement('div'));
host.id = 'customer-display';
host.style.cssText = 'position: fixed; inset: 0 0 0 50%';
startRoot('ExternalDisplayApp', host, terminal!);
