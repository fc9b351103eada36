import { getLocalIpv4, TcpSocketModule } from '@/core/desktop';
import { isIpv4Prefix } from '../rules/discovery';

/** The range that a printer search covers, as "192.168.1.x": the typed one, else the terminal's own, else "". */
export async function resolveScanRange(prefix = ''): Promise<string> {
  if (isIpv4Prefix(prefix)) return `${prefix.trim()}.x`;
  return (await getLocalIpv4()).replace(/\.\d+$/, '.x');
}

/** Whether something accepts a connection there in time. Never fails, and leaves no socket open. */
export function probeTcpPort(host: string, port: number | string, timeoutMs: number): Promise<boolean> {
  return new Promise((resolve) => {
    const finish = (isOpen: boolean) => {
      resolve(isOpen);
      clearTimeout(timer);
      socket.destroy();
    };
    const timer = setTimeout(finish, timeoutMs, false);
    const socket = TcpSocketModule.createConnection({ host, port }, () => finish(true));
    socket.on('error', () => finish(false));
    socket.on('close', () => finish(false));
  });
}
