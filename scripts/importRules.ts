import path from 'node:path';

export interface Import {
  /** The importing file, relative to the project, with forward slashes. */
  file: string;
  specifier: string;
  typeOnly: boolean;
}

const ALIASES = { '@/': 'src/', '@app/': 'app/', '@standins/': 'standins/', '@tests/': 'tests/' };

/** From the bottom up: a file may import from its own storey and those below. First match wins. */
const STOREYS: [name: string, storey: number, folder: RegExp][] = [
  ['resources', 0, /^src\/resources\//],
  ['the root', 5, /^(src\/core\/root|renderer)\//],
  ['core', 1, /^src\/core\//],
  ['components', 3, /^src\/components\//],
  ['screens', 4, /^src\/screens\//],
  ['an area', 2, /^src\//],
];

const IMPURE = /^(react|react-dom|react-redux|react-i18next)(\/|$)|^src\/core\/(store|database|desktop|backend)(\/|$)/;
const AREA_WITH_EFFECTS = /^src\/[^/]+\/(operations|hooks)\//;
const STATEMENT = /^(?:import|export)\s+(type\s)?(?:[^'";=()]*?\sfrom\s+)?'([^']+)'|\bimport\('([^']+)'\)/gm;

export function importsOf(file: string, source: string): Import[] {
  return [...source.matchAll(STATEMENT)].map(([, type, named, dynamic]) => ({
    file,
    specifier: named ?? dynamic ?? '',
    typeOnly: type !== undefined,
  }));
}

function resolve({ file, specifier }: Import): string {
  if (specifier.startsWith('.')) return path.posix.join(path.posix.dirname(file), specifier);
  const alias = Object.entries(ALIASES).find(([prefix]) => specifier.startsWith(prefix));
  return alias ? specifier.replace(...alias) : specifier;
}

/** Why the import is not allowed, or nothing when it is. */
export function objectionTo(statement: Import): string | undefined {
  const { file, typeOnly } = statement;
  if (/\.test\.tsx?$/.test(file) || !/^(app|renderer|src)\//.test(file)) return undefined;
  const target = resolve(statement);

  if (/^(standins|tests|scripts)\//.test(target)) return 'the product does not import stand-ins, tests or scripts';
  if (file.startsWith('app/')) {
    const reachesPage = /^(src|renderer)\//.test(target) && !target.startsWith('src/core/desktop/');
    return reachesPage ? 'the shell shares only src/core/desktop with the page' : undefined;
  }
  if (/^(app\/|node:)/.test(target)) return 'the page reaches the machine only through src/core/desktop';
  if (file.includes('/rules/') && !typeOnly && (IMPURE.test(target) || AREA_WITH_EFFECTS.test(target))) {
    return 'rules are pure: no React, store, database, desktop, back end or operations';
  }

  const [from, to] = [file, target].map((place) => STOREYS.find(([, , folder]) => folder.test(`${place}/`)));
  return from && to && to[1] > from[1] ? `${from[0]} must not import ${to[0]}` : undefined;
}
