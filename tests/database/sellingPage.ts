// Runs in the page in place of the application.
import { databaseFiles, secretBox } from '@/core/desktop';
import { sellForever } from './endlessSelling';

declare global {
  var startSelling: (() => void) | undefined;
}

globalThis.startSelling = () => void sellForever({ files: databaseFiles, secretBox });
