/*
 * Prepares the packages for developers and exits with 1 if that fails.
 */
import { preparePackages } from './packages.mjs';

if (!preparePackages({ isForDevelopers: true })) process.exit(1);
