/*
 * Finds the imports in a source text and says why one breaks the layering of the project.
 * importsOf makes the records, and objectionTo takes one at a time: it resolves the target to a
 * project path, then tests the folder boundaries, the purity of rules, the storeys and last the
 * order of areas. The first objection found is the answer. It works on text and paths alone and
 * does not look whether a target exists.
 */
import path from 'node:path';

interface Import {
  /** The importing file, relative to the project, with forward slashes. */
  file: string;
  specifier: string;
  /**
   * True for `import type` and `export type`. A `type` inside the braces does not count.
   */
  typeOnly: boolean;
}

const ALIASES = { '@/': 'src/', '@app/': 'app/', '@standins/': 'standins/', '@tests/': 'tests/' };

/** From the bottom up: a file may import from its own storey and those below. First match wins. */
const STOREYS: [name: string, storey: number, folder: RegExp][] = [
  ['resources', 0, /^src\/resources\//],
  ['the root', 5, /^(src\/root|renderer)\//],
  ['core', 1, /^src\/core\//],
  ['components', 3, /^src\/components\//],
  ['screens', 4, /^src\/screens\//],
  ['an area', 2, /^src\//],
];

/** An area's operations use those of its own area and of the areas before it, so that no circle can form. */
const AREA_ORDER = [
  ...['tables', 'catalogue', 'payments', 'till', 'vouchers', 'members'],
  'sales',
  'sync',
  ...['printing', 'invoice', 'gateways', 'kds', 'integrations'],
  ...['session', 'ordering', 'checkout', 'shift', 'afterSale', 'reports', 'settings'],
];

/**
 * Tested against resolved targets, so packages stand under their own names. The ending `(\/|$)`
 * takes in `react/jsx-runtime` but not a package whose name merely begins with `react-`.
 */
const IMPURE = /^(react|react-dom|react-redux|react-i18next)(\/|$)|^src\/core\/(store|database|desktop|backend)(\/|$)/;
const AREA_WITH_EFFECTS = /^src\/[^/]+\/(operations|hooks)\//;
/**
 * Static statements must begin a line; `import('…')` may stand anywhere. The excluded characters
 * keep a match from running on from an `export const a = …` into the `from` of a later statement,
 * while line breaks inside braces are let through.
 */
const STATEMENT = /^(?:import|export)\s+(type\s)?(?:[^'";=()]*?\sfrom\s+)?'([^']+)'|\bimport\('([^']+)'\)/gm;

export function importsOf(file: string, source: string): Import[] {
  return [...source.matchAll(STATEMENT)].map(([, type, named, dynamic]) => ({
    file,
    specifier: named ?? dynamic ?? '',
    typeOnly: type !== undefined,
  }));
}

/**
 * From `src/sync/operations/push.ts`, `../../session/operations/timeClock` becomes
 * `src/session/operations/timeClock`, and `@/core/store` becomes `src/core/store`. Package names
 * stay as they are.
 */
function resolve({ file, specifier }: Import): string {
  if (specifier.startsWith('.')) return path.posix.join(path.posix.dirname(file), specifier);
  const alias = Object.entries(ALIASES).find(([prefix]) => specifier.startsWith(prefix));
  return alias ? specifier.replace(...alias) : specifier;
}

/**
 * The added slash lets a folder itself match: `@/root` resolves to `src/root`, which would
 * otherwise pass for an area.
 */
const storeyOf = (place: string) => STOREYS.find(([, , folder]) => folder.test(`${place}/`));

function areaOf(place: string): string | undefined {
  return storeyOf(place)?.[0] === 'an area' ? place.split('/')[1] : undefined;
}

function objectionAmongAreas({ file, typeOnly }: Import, target: string): string | undefined {
  const [from, to] = [areaOf(file), areaOf(target)];
  // Comes before the exemptions, so a new area has to be listed even if it imports only types.
  if (from && !AREA_ORDER.includes(from))
    return `${from} has no place yet in the order of areas (scripts/importRules.ts)`;
  // The order binds neither types, nor files in rules or hooks, nor targets in rules. Beyond
  // those, sales (place 6) may not use sync (place 7), but session (place 13) may.
  if (!from || !to || typeOnly || /^src\/[^/]+\/(rules|hooks)\//.test(file) || target.includes('/rules/'))
    return undefined;
  if (AREA_ORDER.indexOf(to) <= AREA_ORDER.indexOf(from)) return undefined;
  return `${from} comes before ${to} in the order of areas, so its operations cannot use those of ${to}: announce, or let the root hand the work in`;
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

  const [from, to] = [storeyOf(file), storeyOf(target)];
  // Holds for types too. Core (1) importing the root (5) is refused. A package has no storey and
  // passes.
  if (from && to && to[1] > from[1]) return `${from[0]} must not import ${to[0]}`;
  return objectionAmongAreas(statement, target);
}
