import { parseArgs } from 'node:util';

export interface DemoOptions {
  /** How many tables the demo restaurant is filled up to. */
  tables?: number;
  hasLargeMenu: boolean;
  /** Values for the state store, each as `slice.field=value`. */
  assignments: string[];
}

export interface StartOptions {
  isDevelopment: boolean;
  /** The sources are newer than the installed packages: what they were built into last runs once more. */
  runsLastBuild: boolean;
  /** Set when a kitchen screen is to run beside the demo: its number, from 1. */
  kitchenScreen?: number;
  demo: DemoOptions;
}

/** Reads the command line of `npm start`, `npm run dev` and `npm run kitchen`. Throws on an unknown option. */
export function readStartOptions(): StartOptions {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: {
      development: { type: 'boolean', default: false },
      'last-build': { type: 'boolean', default: false },
      kitchen: { type: 'boolean', default: false },
      tables: { type: 'string' },
      'large-menu': { type: 'boolean', default: false },
      set: { type: 'string', multiple: true, default: [] },
    },
  });
  return {
    isDevelopment: values.development,
    runsLastBuild: values['last-build'],
    kitchenScreen: values.kitchen ? Number(positionals[0]) || 1 : undefined,
    demo: { tables: Number(values.tables) || undefined, hasLargeMenu: values['large-menu'], assignments: values.set },
  };
}
