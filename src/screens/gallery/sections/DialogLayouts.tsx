/*
 * Shows a form in a Dialog and a plain list in a BottomSheet, each opened by its own button. One
 * state value names the layout on show, so opening and closing both go through it. The two layouts
 * hold the same radio list over the same state, which means a table picked in one is already
 * selected in the other. Saving is only acted out with a timer.
 */
import { useState } from 'react';
import { Button } from '@/components/buttons';
import { RadioRows } from '@/components/choices';
import { BottomSheet, Dialog } from '@/components/dialogs';
import { TextField } from '@/components/fields';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';

/**
 * Values count from 0 and labels from 1: value 0 reads T1 and value 29 reads T30. The initial
 * table state of 0 therefore selects T1.
 */
const TABLES = Array.from({ length: 30 }, (_, value) => ({ value, label: `T${value + 1}` }));
const SAVING_MS = 1500;

export function DialogLayouts() {
  const sample = useSampleText();
  // Undefined means that neither is open. With one value instead of two flags, the dialog and the
  // sheet cannot both be open.
  const [shown, setShown] = useState<'dialog' | 'sheet'>();
  const [name, setName] = useState('');
  const [table, setTable] = useState(0);
  const [isSaving, setSaving] = useState(false);
  const close = () => setShown(undefined);
  const tables = <RadioRows label="Tables" options={TABLES} value={table} onChange={setTable} />;

  // Marks the form busy first, which also disables Cancel, then clears the mark and closes after
  // SAVING_MS. Nothing is stored or reset, so the name and the table are still there at the next
  // opening.
  function save() {
    setSaving(true);
    setTimeout(() => {
      setSaving(false);
      close();
    }, SAVING_MS);
  }

  return (
    <Specimen title="Dialog and BottomSheet">
      <Button onClick={() => setShown('dialog')}>Dialog</Button>
      <Button onClick={() => setShown('sheet')}>BottomSheet</Button>
      <Dialog
        isOpen={shown === 'dialog'}
        onClose={close}
        onSubmit={save}
        busy={isSaving}
        title={sample('generalsSettings.deviceDetails')}
        description={sample('authBody.description')}
        actions={
          <>
            <Button variant="tinted" disabled={isSaving} onClick={close}>
              {sample('actions.cancel')}
            </Button>
            <Button type="submit" busy={isSaving}>
              {sample('actions.save')}
            </Button>
          </>
        }
      >
        <TextField label={sample('outletAuth.name')} value={name} onChangeText={setName} />
        {tables}
      </Dialog>
      <BottomSheet isOpen={shown === 'sheet'} onClose={close} title={sample('actions.select')}>
        {tables}
      </BottomSheet>
    </Specimen>
  );
}
