/*
 * Sells without end on the folder named by its argument, until it is killed.
 */
import { createDatabaseFiles } from '@app/databaseFiles';
import { createSecretBox } from '@app/secretBox';
import { sellForever } from './endlessSelling';

const folder = process.argv[2]!;
await sellForever({ files: createDatabaseFiles(folder), secretBox: createSecretBox(folder, null) });
