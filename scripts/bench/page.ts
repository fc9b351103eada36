// Runs in the page in place of the application.
import { databaseFiles, secretBox } from '@/core/desktop';
import { measure } from './measure';
import { handOver } from './report';

await handOver(measure({ files: databaseFiles, secretBox }));
