/*
 * Turns a filter text such as `price > 5 OR id IN $0` into an SQL condition, by recursive descent
 * and with no syntax tree in between. The parsing methods share one array of tokens and consume it
 * from the front, so the order of their calls is the grammar: OR on the outside, then AND, then
 * NOT, brackets and single comparisons. Beside the SQL they gather the slots that later turn
 * arguments into bound values, and the property names that tell which changes can alter a match. A
 * compiler uses up its tokens, so it serves for one text.
 */
import type { SqlValue } from '../engine/connection';
import { isStoredAsJson, quoted, sideTable, sqlLiteral } from '../schema/layout';
import { double, encodeAt, int, type Property } from '../schema/properties';
import { type Link, type RecordType, storedProperty } from '../schema/recordType';

/** A filter text, compiled. Arguments never become part of `sql`. */
export interface Filter {
  readonly sql: string;
  /** One for each "?" in `sql`: makes its value from the query's arguments. */
  readonly slots: readonly ((args: readonly unknown[]) => SqlValue)[];
  /** The properties that decide whether a record matches. */
  readonly names: readonly string[];
  /** The same for the records that it reaches through links. */
  readonly linked: readonly LinkedNames[];
  /** Holds a CONTAINS, which no index can look up, or a list, whose matches an index gives in no useful order. */
  readonly isSearch: boolean;
}

/**
 * `names` starts with the property that ties the linked records to this type, because a record
 * that is tied elsewhere changes the match as much as one whose value changes.
 */
export interface LinkedNames {
  readonly typeName: string;
  readonly names: readonly string[];
}

type TypeNamed = (name: string) => RecordType;

/** What stands left of an operator. */
interface Subject {
  /**
   * Names the subject in error messages, as in "ItemV2.price"; `sql` is the expression that goes
   * into the statement.
   */
  place: string;
  sql: string;
  property: Property;
}

/**
 * The order of the alternatives matters: "<=" has to be tried before the single characters that
 * `\S` takes one by one. An unclosed quote falls through to `\S` as well, and `literal` then
 * refuses it.
 */
const TOKEN = /\$\d+|-?\d+(?:\.\d+)?|'[^']*'|"[^"]*"|[=!<>]=|&&|\|\||\[c\]|@?[A-Za-z_]\w*|\S/g;
const WORDS: Record<string, boolean | null> = { TRUE: true, FALSE: false, NIL: null, NULL: null };

const isNil = (value: unknown) => value === null || value === undefined;

/**
 * An int is compared as a double, so that a bound such as -5.5 can stand against whole numbers.
 * What is not a text ends up as a number.
 */
function comparable({ place, property }: Subject, value: unknown): SqlValue {
  if (isNil(value)) return null;
  const stored = encodeAt(`A value compared with ${place}`, property.kind === 'int' ? double : property, value);
  return typeof stored === 'string' ? stored : Number(stored);
}

/** A GLOB pattern for "contains, in any case". LIKE knows the cases of ASCII letters only. */
function anyCasePattern(part: string): string {
  // The part "a*" gives `*[aA][*]*`: brackets hold the cases of a letter, and also make a wildcard
  // stand for itself. A case form that grows, as "ß" does to "SS", is dropped, since a bracket
  // matches one character.
  const characters = [...part].map((character) => {
    const cases = new Set([character, character.toLowerCase(), character.toUpperCase()]);
    const forms = [...cases].filter((form) => [...form].length === 1);
    return forms.length > 1 || '*?['.includes(character) ? `[${forms.join('')}]` : character;
  });
  return `*${characters.join('')}*`;
}

/** A LIKE pattern that matches all that `anyCasePattern` does and a little more, several times as fast. */
function roughPattern(part: string): string {
  // "BRÛLÉE" gives `%BR_L_E%`. A "%" or "_" in the part stays a wildcard here, which can let too
  // much through but loses nothing; the GLOB beside it decides.
  return `%${part.replace(/(?![A-Za-z])\p{Cased}/gu, '_')}%`;
}

class FilterCompiler {
  private readonly tokens: string[];
  /**
   * Filled in the order in which the "?" stand in the finished SQL. A method that builds its SQL
   * in another order than it parses would bind values to the wrong places.
   */
  private readonly slots: Filter['slots'][number][] = [];
  private readonly names: string[] = [];
  private readonly linked: LinkedNames[] = [];
  private readonly type: RecordType;
  private isSearch = false;

  constructor(
    private readonly typeName: string,
    private readonly source: string,
    private readonly typeNamed: TypeNamed,
    private readonly nilArguments: readonly string[],
  ) {
    this.type = typeNamed(typeName);
    // `match` gives null for an empty text, which then fails in `property` as a missing property.
    this.tokens = source.match(TOKEN) ?? [];
  }

  compile(): Filter {
    const sql = this.disjunction();
    // The grammar stops quietly at a token that it cannot use, so leftovers must be refused here:
    // "price == 1; DROP TABLE ItemV2" fails at ";".
    if (this.tokens.length > 0) this.fail('AND, OR or the end');
    return { sql, slots: this.slots, names: this.names, linked: this.linked, isSearch: this.isSearch };
  }

  private disjunction(): string {
    const parts = [this.conjunction()];
    while (this.take('OR', '||')) parts.push(this.conjunction());
    // The brackets keep an OR together when it is joined to something else by AND. `conjunction`
    // needs none, as AND binds tighter in SQL too.
    return parts.length > 1 ? `(${parts.join(' OR ')})` : parts.join('');
  }

  private conjunction(): string {
    const parts = [this.condition()];
    while (this.take('AND', '&&')) parts.push(this.condition());
    return parts.join(' AND ');
  }

  private condition(): string {
    // SQL's own NOT leaves out the records for which a comparison with a missing value is unknown.
    if (this.take('NOT', '!')) return `(${this.condition()}) IS NOT TRUE`;
    const isAny = this.take('ANY');
    // Looks at the next token without taking it, since `throughLink` takes it itself. Searching
    // the entries finds own names only, so "constructor" is no link.
    const [, link] = Object.entries(this.type.links).find(([name]) => name === this.tokens[0]) ?? [];
    if (link) return this.throughLink(link);
    if (isAny) return this.anyElement();
    if (!this.take('(')) return this.comparison(this.subject());
    const inner = this.disjunction();
    this.expect(')');
    return `(${inner})`;
  }

  private property(): Subject & { name: string } {
    const name = this.tokens.shift() ?? this.fail('a property');
    // The lookup throws for an unknown name, so it has to come before the name is recorded or put
    // into SQL.
    const property = storedProperty(this.typeName, this.type.properties, name);
    this.names.push(name);
    return { name, property, place: `${this.typeName}.${name}`, sql: quoted(name) };
  }

  private subject(): Subject {
    const subject = this.property();
    if (subject.property.kind !== 'list' || !this.take('.')) return subject;
    this.expect('@COUNT', '@SIZE');
    // From here on the count is treated as an int, whatever the list holds.
    return { place: subject.place, sql: `json_array_length(${subject.sql})`, property: int };
  }

  private anyElement(): string {
    const { name, place, sql, property: list } = this.property();
    if (!list.element) throw new Error(`${place} is not a list`);
    // `value` is the column name both in the side table and in `json_each`, so one test fits
    // either source.
    let subject: Subject = { place, sql: 'value', property: list.element };
    if (list.element.properties && this.take('.')) {
      const member = this.tokens.shift() ?? this.fail('a property');
      // The member is looked up first because its name goes into the JSON path as it is.
      const property = storedProperty(place, list.element.properties, member);
      subject = { place: `${place}.${member}`, sql: `json_extract(value, '$.${member}')`, property };
    }
    const test = this.comparison(subject);
    return this.type.indexedLists.includes(name)
      ? `_row IN (SELECT owner FROM ${sideTable(this.typeName, name)} WHERE ${test})`
      : `EXISTS (SELECT 1 FROM json_each(${quoted(this.typeName)}.${sql}) WHERE ${test})`;
  }

  /** Holds when any linked record passes, whether or not ANY was written. */
  private throughLink({ from, to, by }: Link): string {
    const place = `${this.typeName}.${this.tokens.shift()}`;
    const records = `FROM ${quoted(to)} WHERE ${quoted(by)} = ${quoted(this.typeName)}.${quoted(from)}`;
    this.expect('.');
    // The match hangs on this side of the link as well: when `from` changes, the record reaches
    // other records.
    this.names.push(from);
    if (this.take('@COUNT', '@SIZE')) {
      this.linked.push({ typeName: to, names: [by] });
      return this.comparison({ place, sql: `(SELECT count(*) ${records})`, property: int });
    }
    const name = this.tokens.shift() ?? this.fail('a property');
    const property = storedProperty(to, this.typeNamed(to).properties, name);
    this.linked.push({ typeName: to, names: [by, name] });
    return `EXISTS (SELECT 1 ${records} AND ${this.comparison({ place: `${place}.${name}`, sql: quoted(name), property })})`;
  }

  private comparison(subject: Subject): string {
    if (isStoredAsJson(subject.property)) throw new Error(`${subject.place} cannot be compared as a whole`);
    const operator = this.expect('==', '!=', '<', '<=', '>', '>=', 'IN', 'CONTAINS');
    if (operator === 'IN') return this.membership(subject);
    if (operator === 'CONTAINS') return this.contains(subject);
    const operand = this.operand((value) => comparable(subject, value));
    // IS NOT counts a missing value as different, so `isSoldOut != true` also finds records where
    // it is null. For the same reason an optional property is compared by IS below: `== nil` would
    // otherwise find nothing.
    if (operator === '!=') return `${subject.sql} IS NOT ${operand}`;
    return `${subject.sql} ${operator === '==' && subject.property.isOptional ? 'IS' : operator} ${operand}`;
  }

  private contains(subject: Subject): string {
    if (subject.property.kind !== 'text') throw new Error(`${subject.place} is not a text`);
    this.isSearch = true;
    if (!this.take('[C]')) return `instr(${subject.sql}, ${this.operand((value) => comparable(subject, value))}) > 0`;
    const token = this.tokens.shift() ?? this.fail('a value');
    // The operand is needed twice, so its token is put back before each reading. For "$0" this
    // makes two slots that read the same argument, in the order of LIKE and GLOB below.
    const [rough, exact] = [roughPattern, anyCasePattern].map((patternOf) => {
      this.tokens.unshift(token);
      return this.operand((value) => {
        const part = comparable(subject, value);
        return typeof part === 'string' ? patternOf(part) : null;
      });
    });
    return `(${subject.sql} LIKE ${rough} AND ${subject.sql} GLOB ${exact})`;
  }

  /** SQL's own IN never finds a missing value. Asking for that too costs the index, so it is done only where needed. */
  private membership(subject: Subject): string {
    // Copied before `set` consumes the tokens; the difference in length then shows which of them
    // belonged to the set.
    const ahead = [...this.tokens];
    const test = `${subject.sql} IN (${this.set(subject)})`;
    const members = ahead.slice(0, ahead.length - this.tokens.length);
    // A quoted "nil" keeps its quotes as a token and so is not mistaken for the word. Nil inside
    // an argument cannot be seen in the text, so `nilArguments` must tell of it, and the same text
    // can give two different statements.
    const holdsNil = members.some((token) => WORDS[token.toUpperCase()] === null || this.nilArguments.includes(token));
    return holdsNil && subject.property.isOptional ? `(${test} OR ${subject.sql} IS NULL)` : test;
  }

  private set(subject: Subject): string {
    if (!this.take('{')) {
      this.isSearch = true;
      // The whole list is bound as one JSON text, so the statement is the same for lists of any
      // length. An empty list yields no rows and matches nothing.
      const list = this.operand((values) => {
        if (!Array.isArray(values)) throw new TypeError(`${subject.place} IN needs a list`);
        return JSON.stringify(values.map((value) => comparable(subject, value)));
      });
      return `SELECT value FROM json_each(${list})`;
    }
    const members: string[] = [];
    while (!this.take('}')) {
      if (members.length > 0) this.expect(',');
      members.push(this.operand((value) => comparable(subject, value)));
    }
    return members.join(', ');
  }

  private operand(convert: (value: unknown) => SqlValue): string {
    // A literal is converted now and its errors show while compiling. An argument is converted
    // when its slot is called.
    if (!/^\$\d/.test(this.tokens[0] ?? '')) return sqlLiteral(convert(this.literal()));
    const position = Number(this.tokens.shift()?.slice(1));
    this.slots.push((args) => {
      // Checks the number of arguments and not the value: an undefined that was passed counts as
      // nil, one left out is an error.
      if (position >= args.length) throw new Error(`"${this.source}" lacks its argument $${position}`);
      return convert(args[position]);
    });
    return '?';
  }

  private literal(): unknown {
    const word = this.take(...Object.keys(WORDS));
    // Tests the word and not its value, which may be false or null.
    if (word) return WORDS[word];
    const token = /^(-?\d|'.*'|".*")/s.test(this.tokens[0] ?? '') ? this.tokens.shift() : undefined;
    if (token === undefined) return this.fail('a value');
    // There are no escapes inside quotes, so a text with one kind of quote must stand in the
    // other, as in "chef's".
    return /^['"]/.test(token) ? token.slice(1, -1) : Number(token);
  }

  private take(...choices: string[]): string | undefined {
    // The token is raised to upper case, so keywords work in any case, but the choices must be
    // given in upper case.
    const choice = choices.find((candidate) => candidate === this.tokens[0]?.toUpperCase());
    if (choice) this.tokens.shift();
    return choice;
  }

  private expect(...choices: string[]): string {
    return this.take(...choices) ?? this.fail(choices.join(' or '));
  }

  private fail(expected: string): never {
    throw new Error(`Expected ${expected} but found ${this.tokens[0] ?? 'the end'} in "${this.source}"`);
  }
}

/** The arguments that are nil or hold it, as in "$0": the one thing about them that shapes the statement. */
export function nilArgumentsIn(args: readonly unknown[]): string[] {
  // `[1, null, ['a', undefined]]` gives `['$1', '$2']`.
  return args.flatMap((arg, position) => ((Array.isArray(arg) ? arg.some(isNil) : isNil(arg)) ? `$${position}` : []));
}

export function compileFilter(
  typeName: string,
  source: string,
  typeNamed: TypeNamed,
  nilArguments: readonly string[] = [],
): Filter {
  return new FilterCompiler(typeName, source, typeNamed, nilArguments).compile();
}
