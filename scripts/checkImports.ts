/*
 * Holds the imports of the three source folders against the import rules, and fails the run if one
 * is objected to.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { importsOf, objectionTo } from './importRules';

const files = ['app', 'renderer', 'src'].flatMap((folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map((name) => `${folder}/${name.replaceAll('\\', '/')}`)
    .filter((file) => /\.tsx?$/.test(file)),
);

for (const statement of files.flatMap((file) => importsOf(file, readFileSync(file, 'utf8')))) {
  const objection = objectionTo(statement);
  if (!objection) continue;
  console.error(`${statement.file} imports ${statement.specifier}: ${objection}`);
  // Setting the code instead of exiting lets the loop print the remaining objections too.
  process.exitCode = 1;
}
