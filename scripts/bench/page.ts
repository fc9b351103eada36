// Runs in the page in place of the application, and leaves its figures, or its failure, beside the database.
import { databaseFiles, secretBox } from '@/core/desktop';
import { FIGURES_FILE, measure } from './measure';

const outcome = await measure({ files: databaseFiles, secretBox }).catch(String);
const bytes = new TextEncoder().encode(JSON.stringify(outcome));
const draft = databaseFiles.open('draft', true);
if (draft !== null) databaseFiles.write(draft, [{ offset: 0, bytes }], bytes.length);
databaseFiles.rename('draft', FIGURES_FILE);
