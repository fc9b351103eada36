/*
 * Shows a pill over the app while the store's `kitchen` value is 'missing', and behind it a dialog
 * whose button dispatches `SET_KITCHEN('none')`. The answer lives in the store alone, so pill and
 * dialog both go once that value changes, whoever changed it.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useCount } from '@/core/database';
import { SET_KITCHEN, useAppDispatch, useAppSelector } from '@/core/store';
import { Button } from '../buttons';
import { Dialog } from '../dialogs';
import { KitchenPill, Overlay } from '../overlay';

/** Over every screen, while what is ordered reaches nobody, until there is a kitchen or staff say that there is none. */
export function NoKitchen() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const isMissing = useAppSelector(({ savedPrinterSlice }) => savedPrinterSlice.kitchen === 'missing');
  const posId = useAppSelector(({ generalSetting }) => generalSetting.isSelected_POSID);
  const stationCount = useCount((db) => db.query('KpAssignV2').where('posId == $0', posId));
  const [isOpen, setOpen] = useState(false);
  if (!isMissing) {
    // The state outlives the `return null`, so a dialog left open would spring up by itself the
    // next time the kitchen is missing. Setting it while rendering makes React render again at
    // once, and the `if` keeps that from going round for ever.
    if (isOpen) setOpen(false);
    return null;
  }
  return (
    <>
      <Overlay isOfKitchen>
        <KitchenPill isGrave onClick={() => setOpen(true)}>
          {t('printingText.noKitchen')}
        </KitchenPill>
      </Overlay>
      <Dialog
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        title={t('printingText.noKitchen')}
        description={t(stationCount > 0 ? 'printingText.noKitchenSetUp' : 'kds.add.noKitchenIds')}
        size="small"
        actions={
          <Button variant="tinted" onClick={() => dispatch(SET_KITCHEN('none'))}>
            {t('printingText.notNeeded')}
          </Button>
        }
      />
    </>
  );
}
