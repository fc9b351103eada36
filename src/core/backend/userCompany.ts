/*
 * Finds the schema of a user's company and remembers it. The fetch reports every failure as a
 * value, which the directory's lookup turns back into a thrown error. Finished answers and running
 * lookups sit in two maps under the trimmed user key.
 */
import * as v from 'valibot';
import type { BackendClient } from './backendClient';
import { dataOrThrow, type RequestFailure } from './requestError';

const optionalText = v.nullish(v.string());

/**
 * Null is valid, for a user without a company. Loose objects let the further columns of the select
 * through, and numeric ids become text: 7 turns into "7".
 */
const userCompanyShape = v.nullable(
  v.looseObject({
    company_schema: optionalText,
    companies: v.nullish(
      v.looseObject({
        id: v.pipe(v.union([v.string(), v.number()]), v.transform(String)),
        short_id: v.nullish(v.pipe(v.union([v.string(), v.number()]), v.transform(String))),
        title: optionalText,
        currency: optionalText,
      }),
    ),
  }),
);

export type UserCompany = NonNullable<v.InferOutput<typeof userCompanyShape>>;

/** The user's earliest company, or null data for a user without one. Never throws. */
export async function fetchUserCompany(
  client: BackendClient,
  userId: string,
): Promise<{ data: UserCompany | null; error: RequestFailure; status: number }> {
  // Parsing stays inside the try, so a row of the wrong shape ends up as an error value too.
  try {
    const { data, error, status } = await client
      .from('user_companies')
      .select('*, companies(*)')
      .eq('user_id', userId)
      .order('created_at', { ascending: true })
      .limit(1)
      .maybeSingle();
    return { data: v.parse(userCompanyShape, data), error, status };
  } catch (error) {
    return { data: null, error: error instanceof Error ? error : String(error), status: 404 };
  }
}

/** Which schema holds each user's company, remembered for the life of the page. */
export interface SchemaDirectory {
  known: Map<string, string>;
  /** Callers that ask at the same time share one request; a failure is not remembered. */
  resolveCompanySchemaForUser(userKey: string): Promise<string>;
}

export function createSchemaDirectory(client: BackendClient): SchemaDirectory {
  const known = new Map<string, string>();
  const inFlight = new Map<string, Promise<string>>();

  async function lookUp(userKey: string): Promise<string> {
    // A user without a company passes as null data and fails at the check below, so a blank schema
    // never enters the map.
    const schema = dataOrThrow('user_companies', await fetchUserCompany(client, userKey))?.company_schema?.trim();
    if (!schema) throw new Error('Invalid schema data.');
    known.set(userKey, schema);
    return schema;
  }

  return {
    known,
    async resolveCompanySchemaForUser(userKey) {
      const key = userKey.trim();
      if (!key) throw new Error('Missing user context for company schema.');
      const answer = known.get(key) ?? inFlight.get(key);
      if (answer) return answer;
      // The entry goes on success and on failure alike. After a success the schema is already in
      // `known`; after a failure the next call asks again. Nothing is awaited between the check
      // above and storing the promise, so two callers cannot both start a lookup.
      const lookup = lookUp(key).finally(() => inFlight.delete(key));
      inFlight.set(key, lookup);
      return lookup;
    },
  };
}
