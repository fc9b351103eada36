import { name, version } from '../../../package.json';

export const APP_NAME = 'Kelvora';
export const APP_INFO = { name, version } as const;
export const DATABASE_FILE_NAME = 'default.realm';
