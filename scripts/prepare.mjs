import { preparePackages } from './packages.mjs';

if (!preparePackages()) process.exit(1);
