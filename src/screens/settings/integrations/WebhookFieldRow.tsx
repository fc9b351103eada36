/*
 * Renders one entry of a webhook's JSON settings as a switch and a text field. It keeps no state:
 * each change passes up a full copy of the field with one property replaced, so the other setting
 * survives and propertyTitle still identifies the entry.
 */
import { Switch, TextField } from '@/components/fields';
import type { WebhookField } from '@/core/store';
import styles from './integrations.module.css';

export function WebhookFieldRow({ field, onChange }: { field: WebhookField; onChange: (field: WebhookField) => void }) {
  return (
    <div className={styles.fieldRow}>
      <Switch
        label={field.propertyTitle}
        isOn={field.isEnable}
        onToggle={(isEnable) => onChange({ ...field, isEnable })}
      />
      <TextField
        className={styles.fieldName}
        label={field.propertyTitle}
        placeholder="eg: fieldName"
        value={field.value}
        onChangeText={(value) => onChange({ ...field, value })}
      />
    </div>
  );
}
