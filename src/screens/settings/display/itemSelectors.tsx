/*
 * Offers the item layout and the item frame as two selects, each with an info button that opens an
 * explanation. Both are thin wrappers around ExplainedChoice: they hand it translated labels keyed
 * by the stored number and the current id from displaySettings. A choice comes back as a number
 * with its label, and the two are dispatched together, so the id and the name in the action belong
 * to the same option.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '@/components/buttons';
import { InfoModal } from '@/components/dialogs';
import { SettingSelectRow } from '@/components/rows';
import { UPDATE_ITEM_FRAME_TYPE, UPDATE_ITEM_LAYOUT_TYPE, useAppDispatch, useAppSelector } from '@/core/store';
import { ITEM_FRAME, ITEM_LAYOUT } from '@/ordering/rules/menuLayout';
import type { IconName } from '@/resources/icons';

interface ExplainedChoiceProps {
  icon: IconName;
  title: string;
  explanation: string;
  /** By the number that is stored. */
  labels: Record<number, string>;
  value: number;
  /**
   * The label is the translated text at the moment of the choice, so a name kept from it does not
   * follow a later change of language.
   */
  onChange: (id: number, label: string) => void;
}

/**
 * The select works with strings because Object.entries turns the numeric keys into strings. The
 * value therefore goes in through String and comes back through Number: a stored 2 is matched as
 * '2', and a chosen '1' is reported as 1. Whole-number keys are listed in ascending order,
 * whatever order the caller wrote them in.
 */
function ExplainedChoice({ icon, title, explanation, labels, value, onChange }: ExplainedChoiceProps) {
  const { t } = useTranslation();
  // Kept per instance, so opening the layout explanation leaves the frame explanation closed.
  const [isExplained, setExplained] = useState(false);
  return (
    <>
      <SettingSelectRow
        wide
        faIcon={icon}
        title={title}
        accessory={<IconButton icon="Info" label={title} onClick={() => setExplained(true)} />}
        placeholder={t('displaySettings.pleaseSelect')}
        options={Object.entries(labels).map(([id, label]) => ({ value: id, label }))}
        value={String(value)}
        onChange={(id) => onChange(Number(id), labels[Number(id)] ?? '')}
      />
      <InfoModal title={title} description={explanation} isOpen={isExplained} onClose={() => setExplained(false)} />
    </>
  );
}

export function ItemLayoutSelector() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  return (
    <ExplainedChoice
      icon="LayoutGrid"
      title={t('displaySettings.itemLayout')}
      explanation={t('displaySettings.itemLayoutDesc')}
      labels={{
        [ITEM_LAYOUT.grid]: t('displaySettings.default'),
        [ITEM_LAYOUT.sortableList]: t('displaySettings.resortableRow'),
        [ITEM_LAYOUT.sortableGrid]: t('displaySettings.resortableGrid'),
      }}
      value={useAppSelector((state) => state.displaySettings.itemLayoutType_id)}
      onChange={(id, name) => dispatch(UPDATE_ITEM_LAYOUT_TYPE({ itemLayoutType_id: id, itemLayoutType_name: name }))}
    />
  );
}

export function ItemFrameSelector() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  return (
    <ExplainedChoice
      icon="Image"
      title={t('displaySettings.itemFrame')}
      explanation={t('displaySettings.itemFrameDesc')}
      labels={{
        [ITEM_FRAME.pictures]: t('displaySettings.pictures'),
        [ITEM_FRAME.colours]: t('displaySettings.colors'),
        [ITEM_FRAME.none]: t('displaySettings.withoutPictures'),
      }}
      value={useAppSelector((state) => state.displaySettings.itemFrameType_id)}
      onChange={(id, name) => dispatch(UPDATE_ITEM_FRAME_TYPE({ itemFrameType_id: id, itemFrameType_name: name }))}
    />
  );
}
