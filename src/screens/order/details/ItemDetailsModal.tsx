/*
 * Draws the sheet in which an item is added or a line is edited. It keeps no draft of its own:
 * each field sends a whole new draft through `onChange`, and the parent hands it back as `draft`.
 * What confirming means is also up to the parent; `isMode` changes only the text of the button.
 * Picture and colour are looked up by the item's id, the rest arrives as props.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, IconButton } from '@/components/buttons';
import { Modal, ModalTitle } from '@/components/dialogs';
import { QtyStepper, TextField } from '@/components/fields';
import { Badge } from '@/components/indicators';
import { Notice } from '@/components/surfaces';
import { useRecord } from '@/core/database';
import type { ChosenModifier } from '@/ordering/rules/modifierChoices';
import { useIsLandscape } from '@/resources/theme';
import { ItemPicture } from '../ItemPicture';
import styles from './details.module.css';
import { ModifierPicker } from './ModifierPicker';

/** What the sheet edits. */
export interface ItemDraft {
  /**
   * The only field that can still be changed once a line is sent.
   */
  qty: number;
  noteRemarks: string;
  modifiers: ChosenModifier[];
}

interface ItemDetailsModalProps {
  isMode: 'add' | 'edit';
  /**
   * A catalogue item with its id added and a bill line both fit this shape. `itemId` has to be
   * that of the catalogue item in both modes, since the picture and the modifiers are found by it.
   */
  itemData: { itemId: string; titleName: string; pluNo: string; desc: string };
  /**
   * Ready to draw, so that each parent decides whether a discount or an open price is marked.
   */
  price: ReactNode;
  /** The kitchen has the line: its modifiers and note stay. */
  isSent?: boolean;
  isOutOfStock?: boolean;
  /** Of the quantity. */
  maximum?: number;
  draft: ItemDraft;
  /**
   * Gets the complete draft, not just the changed field. Whoever calls it has to spread the old
   * draft first, or the other fields are lost.
   */
  onChange: (draft: ItemDraft) => void;
  onConfirm: () => void;
  onClose: () => void;
}

function ItemFacts({ itemData, isSent, isOutOfStock }: ItemDetailsModalProps) {
  const { t } = useTranslation();
  // Trimmed before the test, so a text of blanks counts as empty and leaves no bare label behind.
  const [pluNo, desc] = [itemData.pluNo.trim(), itemData.desc.trim()];
  return (
    <div className={styles.facts}>
      {pluNo && <p className={styles.plu}>{`${t('displaySettings.pluCode')}: ${pluNo}`}</p>}
      {desc && <p className={styles.description}>{desc}</p>}
      {isSent && <Notice tone="warn">{t('notifier.modifierOrNoteNotUpdated')}</Notice>}
      {isOutOfStock && (
        <Badge tone="error" filled>
          {t('itemDetails.outOfStock')}
        </Badge>
      )}
    </div>
  );
}

/** The sheet of one item or line. It is open for as long as it is mounted. */
export function ItemDetailsModal(props: ItemDetailsModalProps) {
  const { isMode, itemData, price, isSent, isOutOfStock, maximum, draft, onChange, onConfirm, onClose } = props;
  const { t } = useTranslation();
  const isLandscape = useIsLandscape();
  // Asks for just the two fields that are listed, which the picture needs.
  const item = useRecord('ItemV2', itemData.itemId, ['imageUrl', 'boxColor']);

  // Built once and placed by orientation. In landscape it stands in a column of its own beside the
  // scrolling part; in portrait it is the first thing inside that part and scrolls away with it.
  const summary = (
    <>
      <div className={styles.band}>
        <ItemPicture item={item} className={styles.picture} />
        <div className={styles.titleBox}>
          <ModalTitle className={styles.title}>{itemData.titleName}</ModalTitle>
          {price}
        </div>
      </div>
      <ItemFacts {...props} />
    </>
  );

  // `isOpen` is fixed, so closing works only if the parent stops rendering the sheet. `isSent`
  // locks modifiers and note but leaves the stepper free up to `maximum`. Being out of stock
  // disables only the confirm button, and the draft can still be edited.
  return (
    <Modal isOpen onClose={onClose} className={isLandscape ? styles.wide : styles.tall}>
      {isLandscape && <div className={styles.summary}>{summary}</div>}
      <div className={styles.main}>
        <div className={styles.scroller}>
          {!isLandscape && summary}
          <ModifierPicker
            itemId={itemData.itemId}
            selectedItems={draft.modifiers}
            disabled={isSent}
            onSelectionChange={(modifiers) => onChange({ ...draft, modifiers })}
          />
          <TextField
            label={t('itemDetails.notes')}
            placeholder={t('itemDetails.notesPlacehold')}
            icon="StickyNote"
            value={draft.noteRemarks}
            disabled={isSent}
            onChangeText={(noteRemarks) => onChange({ ...draft, noteRemarks })}
          />
        </div>
        <div className={styles.footer}>
          <QtyStepper
            label={t('itemDetails.qty')}
            value={draft.qty}
            maximum={maximum}
            onChange={(qty) => onChange({ ...draft, qty })}
          />
          <Button large icon="Plus" disabled={isOutOfStock} className={styles.confirm} onClick={() => onConfirm()}>
            {t(isMode === 'add' ? 'itemDetails.addItem' : 'itemDetails.editItem')}
          </Button>
        </div>
      </div>
      <IconButton icon="X" label={t('actions.close')} className={styles.close} onClick={() => onClose()} />
    </Modal>
  );
}
