/*
 * Runs single import statements through importsOf and objectionTo together, and checks for each
 * whether it is allowed. The wording of an objection is not compared.
 */
import { expect, test } from 'vitest';
import { importsOf, objectionTo } from './importRules';

// Each row holds the importing file, its source and whether the import may stand. Many come in
// pairs that differ in one point: session may use sync's operations but sales may not, and a rule
// may take a type from the database but not a function. `lottery` is refused because it is missing
// from the order of areas.
test.each([
  ['src/screens/auth/Pin.tsx', "import { a } from '@/session/hooks/usePin';", true],
  ['src/root/App.tsx', "const screen = import('@/screens/auth/Pin');", true],
  ['src/core/store/store.ts', "import {\n  a,\n  b,\n} from '../../sales/rules/price';", false],
  ['src/core/store/store.ts', "export * from '@/root';", false],
  ['src/sales/hooks/useCart.ts', "import { Button } from '@/components/Button';", false],
  ['src/sales/rules/price.ts', "import { useMemo } from 'react';", false],
  ['src/sales/rules/price.ts', "import { openDatabase } from '@/core/database';", false],
  ['src/sales/rules/price.ts', "import { submit } from '../operations/cart';", false],
  ['src/sales/rules/price.ts', "import type { TaxV2 } from '@/core/database';", true],
  ['src/session/operations/logout.ts', "import { tryPush } from '@/sync/operations/runs/fullPush';", true],
  ['src/sales/operations/cart.ts', "import { tryPush } from '@/sync/operations/runs/fullPush';", false],
  ['src/sync/operations/push.ts', "import { punch } from '../../session/operations/timeClock';", false],
  ['src/sync/operations/push.ts', "import { toRow } from '@/session/rules/staffPunches';", true],
  ['src/sales/hooks/useCart.ts', "import { tryPush } from '@/sync/operations/runs/fullPush';", true],
  ['src/lottery/operations/draw.ts', "import { randomDigits } from '@/core/random';", false],
  ['src/sync/pull.ts', "import '@standins/backend';", false],
  ['src/sync/pull.test.ts', "import '@standins/backend';", true],
  ['src/core/desktop/files.ts', "import fs from 'node:fs';", false],
  ['app/link.ts', "import type { Shell } from '@/core/desktop/shell';", true],
  ['app/link.ts', "import { store } from '@/core/store';", false],
])('%s: %s → allowed: %s', (file, source, allowed) => {
  // A row must yield exactly one import, even when its statement spans several lines. If none were
  // found, objectionTo would throw on undefined, so a refused row cannot pass by accident.
  const [statement, ...others] = importsOf(file, source);
  expect(others).toEqual([]);
  expect(objectionTo(statement!) === undefined).toBe(allowed);
});
