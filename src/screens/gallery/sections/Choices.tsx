/*
 * Shows the choice controls of the gallery, grouped into three specimens. All the controls are
 * driven by four state values, so picking a role in the chips also moves the segmented control and
 * the radio rows, and both steppers show the same quantity. Prop objects that several controls
 * need are built once per render and spread into each of them.
 */
import { useState } from 'react';
import { CheckRow, Chip, ChipGroup, RadioRows, Segmented } from '@/components/choices';
import { QtyStepper, TextArea } from '@/components/fields';
import { Badge } from '@/components/indicators';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';

/**
 * The const assertion keeps the three strings as literal types, so the role state below accepts
 * these values and no other string.
 */
const ROLES = ['prep', 'expo', 'pickup'] as const;

export function Choices() {
  const sample = useSampleText();
  const [role, setRole] = useState<(typeof ROLES)[number]>('prep');
  const [isOn, setOn] = useState(true);
  const [quantity, setQuantity] = useState(1);
  const [note, setNote] = useState('');
  // Each role's value is also the last part of its text key: 'prep' is labelled with the text of
  // kds.role.prep. A role added to ROLES therefore needs a text under the same name.
  const options = ROLES.map((value) => ({ value, label: sample(`kds.role.${value}`) }));
  // Holds no change handler, because ChipGroup takes it as onPress while Segmented and RadioRows
  // take it as onChange.
  const roles = { label: sample('kds.station.role'), options, value: role };
  // Spread before a row's own props, so those win: the disabled row replaces the label and fixes
  // checked to false, whatever isOn says.
  const check = { label: sample('kds.test.withStatus'), checked: isOn, onChange: setOn };
  return (
    <>
      <Specimen title="ChipGroup and Chip">
        <ChipGroup {...roles} onPress={setRole} />
        <Chip
          label="Coloured"
          icon="Flame"
          color="var(--warning-orange)"
          selected={isOn}
          onPress={() => setOn(!isOn)}
        />
        <Chip label="Disabled" disabled onPress={() => setOn(!isOn)} />
      </Specimen>
      <Specimen title="Segmented and QtyStepper">
        <Segmented {...roles} onChange={setRole} />
        <QtyStepper label="Quantity" value={quantity} onChange={setQuantity} maximum={120} />
        <QtyStepper label="Minutes" value={quantity} onChange={setQuantity} suffix={sample('kds.station.min')} />
      </Specimen>
      <Specimen title="RadioRows, CheckRow and TextArea" layout="grid">
        <RadioRows {...roles} onChange={setRole} />
        <div>
          <CheckRow {...check} trailing={<Badge tone="info">+1.50</Badge>} />
          <CheckRow {...check} label="Disabled" description={sample('actions.select')} checked={false} disabled />
        </div>
        <TextArea label={sample('menuFuncOptions.transactionRemarkTitle')} value={note} onChangeText={setNote} />
      </Specimen>
    </>
  );
}
