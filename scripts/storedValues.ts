import { createInProcessShell } from '@app/inProcessShell';
import { createAppStore, type RootState } from '@/core/store';
import { fileOf, fileText, isSealed, readSlice, type SliceKey } from '@/core/store/sliceFiles';

/** Fields of the state store, by slice. */
export type StoredValues = { [Key in SliceKey]?: Partial<RootState[Key]> };

const INITIAL = createAppStore().getState();

/** Changes one slice in the data folder of a terminal whose page is not running. Sealed ones need the key in a file. */
export async function changeStoredSlice<Key extends SliceKey>(
  folder: string,
  key: Key,
  change: (slice: RootState[Key]) => Partial<RootState[Key]> | undefined,
): Promise<void> {
  const shell = createInProcessShell({ folder });
  try {
    const slice = (await readSlice(shell, key, INITIAL[key]))?.slice ?? INITIAL[key];
    const json = JSON.stringify(Object.assign({}, slice, change(slice)));
    await shell.storage.setItem(fileOf(key), fileText(shell.secretBox, key, json));
  } finally {
    await shell.dispose();
  }
}

export async function storeValues(folder: string, values: StoredValues): Promise<void> {
  for (const key of Object.keys(values) as SliceKey[]) await changeStoredSlice(folder, key, () => values[key]);
}

/** Reads each `slice.field=value` that `--set` was given. The value is JSON, unless the field holds a text. */
export function valuesOfAssignments(assignments: readonly string[]): StoredValues {
  const values: Record<string, Record<string, unknown>> = {};
  for (const assignment of assignments) {
    const [, key = '', field = '', text = ''] = /^(\w+)\.(\w+)=(.*)$/s.exec(assignment) ?? [];
    const initial: unknown = Reflect.get(INITIAL, key)?.[field];
    if (initial === undefined || isSealed(key)) throw new Error(`--set cannot set "${assignment}".`);
    values[key] = { ...values[key], [field]: typeof initial === 'string' ? text : JSON.parse(text) };
  }
  return values;
}
