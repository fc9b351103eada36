// Fails where packages are broken: it loads those that the shell runs on, and builds the page with the others.
import '@app/shell';
import { buildPage } from './pageBuild';

await buildPage();
