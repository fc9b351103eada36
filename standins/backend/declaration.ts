import type { Json } from '../http';
import type { ColumnType, ColumnValues } from './columns';

export const DEFAULT_SCHEMA = 'public';
export const SHARED_SCHEMA = 'app_public';
/** Accounts, sessions and keys. The REST interface does not serve it. */
export const PRIVATE_SCHEMA = 'auth';
export const OWNER_COLUMN = 'owned_user_id';

/** Column names by type, separated by white space. */
type Columns = { [Type in ColumnType]?: string };

export interface Declaration {
  /**
   * Where the table exists: one of the two fixed schemas, in every company's schema ("company"), only in schemas
   * that a company has to itself ("own"), or only in the shared one.
   */
  home: 'default' | 'private' | 'company' | 'own' | 'shared';
  /** The primary key's columns, separated by commas. "id" when not given. */
  key?: string;
  columns: Columns;
  defaults?: Record<string, Json>;
  /** Column to the table whose key it holds: what a selection can embed. */
  links?: Record<string, string>;
  /** The link that must lead to an existing row when a terminal writes. */
  parent?: string;
  /** In the default schema: the column that says whose row it is. Without one, everybody signed in sees the row. */
  belongsTo?: { user: string } | { company: string };
  readOnly?: true;
}

type Words<Text, Found = never> = Text extends `${infer Line}\n${infer Rest}`
  ? Words<Rest, Found | Words<Line>>
  : Text extends `${infer Word} ${infer Rest}`
    ? Words<Rest, Found | Exclude<Word, ''>>
    : Found | Exclude<Text, ''>;

type Value<Type> = Type extends 'uuid' | 'serial' | 'stamp'
  ? ColumnValues[Type]
  : ColumnValues[Type & ColumnType] | null;

export type RowOf<Declared extends Columns> = {
  -readonly [Type in keyof Declared as Words<Declared[Type]> & string]: Value<Type>;
};

export function columnTypesOf(columns: Columns): Map<string, ColumnType> {
  const groups = Object.entries(columns) as [ColumnType, string][];
  return new Map(groups.flatMap(([type, names]) => (names.match(/\S+/g) ?? []).map((name) => [name, type] as const)));
}
