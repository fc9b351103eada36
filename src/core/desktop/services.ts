/*
 * Binds storage, database, secret and HTTP services to the one shell connection as soon as the
 * module loads.
 */
import { shell } from './connection';
import { fetchOf } from './shellFetch';
import { databaseFilesOf, keyValueStorageOf, secretBoxOf } from './shellStorage';

export const databaseFiles = databaseFilesOf(shell);
export const keyValueStorage = keyValueStorageOf(shell);
export const secretBox = secretBoxOf(shell);
export const shellFetch = fetchOf(shell);
