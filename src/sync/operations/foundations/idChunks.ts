import { batchesOf } from '@/core/lists';

const CHUNK_SIZE = 100;

/** The distinct ids, in lists short enough for one address. */
export const chunksOf = (ids: Iterable<string>) => batchesOf([...new Set(ids)], CHUNK_SIZE);
