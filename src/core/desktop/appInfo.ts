/*
 * Names the app, its version and its database file.
 */
import { version } from '../../../package.json';

export const APP_NAME = 'Kelvora';
export const APP_INFO = { name: APP_NAME, version } as const;
export const DATABASE_FILE_NAME = 'default.realm';
