import fs from 'node:fs';

/** The command lines that hold the text. Only Linux lays them open like this; elsewhere there are none. */
export function processesNaming(text: string): string[] {
  const commandLineOf = (pid: string) => {
    try {
      return fs.readFileSync(`/proc/${pid}/cmdline`, 'utf8');
    } catch {
      return '';
    }
  };
  const pids = process.platform === 'linux' ? fs.readdirSync('/proc').filter((name) => /^\d+$/.test(name)) : [];
  return pids.map(commandLineOf).filter((line) => line.includes(text));
}
