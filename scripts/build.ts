/*
 * Builds the page with buildPage's defaults and prints what it returns.
 */
import { buildPage } from './pageBuild';

console.log(await buildPage());
