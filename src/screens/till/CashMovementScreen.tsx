/*
 * Leads staff through a cash movement: choosing its kind, saying who does it, entering the amount
 * and reason, and a manager's approval where one is asked for. `useMovementFlow` holds the state;
 * the screen picks what to render from `flow.step` and reports each action back through `send`. A
 * locked till comes before all steps and leaves only the way to open it.
 */
import { ChipGroup } from '@/components/choices';
import { TextField } from '@/components/fields';
import { swallowSecondTap } from '@/components/gestures';
import { Notice } from '@/components/surfaces';
import { AppIcon } from '@/resources/icons';
import { useMovementFlow } from '@/shift/hooks/useMovementFlow';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import { useTillLock } from '@/till/hooks/useTillLock';
import { CASH_MOVEMENT_TYPES, type CashMovementType } from '@/till/rules/tillSettings';
import { CancelButton, OpenTillButton, TillActionButton, TillScreenFrame } from './parts';
import { TillAmountField } from './TillAmountField';
import { ApprovalStep, WhoStep } from './TillPinStep';
import styles from './till.module.css';
import { useTillNavigation } from './useTillNavigation';

/**
 * The hook's whole result, so that `Reason` can be given it by spreading and pick out what it
 * needs.
 */
type Movement = ReturnType<typeof useMovementFlow>;

/**
 * Each entry holds title key, help key and icon, in that order. `satisfies` makes a kind without a
 * tile a type error, while `as const` keeps the exact keys for `t` and the icon.
 */
const TILES = {
  cash_in: ['till.movement.cash_in', 'till.cashInHelp', 'ArrowDownToLine'],
  cash_out: ['till.movement.cash_out', 'till.cashOutHelp', 'ArrowUpFromLine'],
  cash_drop: ['till.movement.cash_drop', 'till.cashDropHelp', 'Vault'],
  no_sale: ['till.openDrawer', 'till.noSaleHelp', 'DoorOpen'],
} as const satisfies Record<CashMovementType, unknown>;

/** The value of the chip "Other". No preset reason is blank. */
const OTHER = '';

/**
 * The tap guard sits on the container in the capture phase, so it runs before the tile's own
 * handler moves the flow on and another screen appears under the finger.
 */
function KindTiles({ onChoose }: { onChoose(kind: CashMovementType): void }) {
  const { t } = useTillFormat();
  return (
    <TillScreenFrame title={t('till.menuCashTitle')} subtitle={t('till.menuCashHelp')}>
      <div className={styles.pairs} onClickCapture={swallowSecondTap}>
        {CASH_MOVEMENT_TYPES.map((kind) => {
          const [title, help, icon] = TILES[kind];
          return (
            <button key={kind} type="button" className={styles.tile} onClick={() => onChoose(kind)}>
              <AppIcon icon={icon} size={30} strokeWidth={2} />
              <strong>{t(title)}</strong>
              <span className={styles.muted}>{t(help)}</span>
            </button>
          );
        })}
      </div>
    </TillScreenFrame>
  );
}

/**
 * Offers the preset reasons as chips, each once even if the list repeats it. Pressing the chosen
 * preset again clears the reason. The free text field appears for "Other", and also when there are
 * no presets, since it is then the only way to give a reason.
 */
function Reason({ flow: { reason, isOtherReason }, presetReasons, send }: Movement) {
  const { t } = useTillFormat();
  const hasPresets = presetReasons.length > 0;
  // "Other" is recognised by its flag, because the reason then holds whatever was typed. A reason
  // not yet given becomes undefined, so that no chip appears chosen.
  const chosen = isOtherReason ? OTHER : reason || undefined;
  return (
    <>
      {hasPresets && (
        <>
          <p className={styles.muted}>{t('till.reasonOptional')}</p>
          <ChipGroup
            label={t('till.reasonOptional')}
            options={[
              ...[...new Set(presetReasons)].map((value) => ({ value, label: value })),
              { value: OTHER, label: t('till.otherReason') },
            ]}
            value={chosen}
            onPress={(value) =>
              send({
                type: 'edited',
                changes: { reason: value === chosen ? '' : value, isOtherReason: value === OTHER },
              })
            }
          />
        </>
      )}
      {(isOtherReason || !hasPresets) && (
        <TextField
          label={t(hasPresets ? 'till.reason' : 'till.reasonOptional')}
          placeholder={t('till.reasonPlaceholder')}
          value={reason}
          onChangeText={(typed) => send({ type: 'edited', changes: { reason: typed } })}
        />
      )}
    </>
  );
}

export function CashMovementScreen() {
  const { t, money } = useTillFormat();
  const { locked } = useTillLock();
  const { toSummaryOrMenu } = useTillNavigation();
  // The flow gets the same exit that the Cancel button uses. All hooks run above the early
  // returns, as React needs the same hooks in each render.
  const movement = useMovementFlow(toSummaryOrMenu);
  const { flow, send, asksForManager } = movement;
  const title = t(`till.movement.${flow.kind}`);

  // Checked before the step, so a till that locks halfway through replaces whichever step was
  // showing.
  if (locked) {
    return (
      <TillScreenFrame title={t('till.menuCashTitle')} actions={<OpenTillButton />}>
        <Notice>{t('till.openTillFirst')}</Notice>
      </TillScreenFrame>
    );
  }
  if (flow.step === 'kind') return <KindTiles onChoose={(kind) => send({ type: 'chosen', kind })} />;
  if (flow.step === 'who') {
    return (
      <WhoStep
        title={title}
        subtitle={t('till.whoIsDoingThis')}
        confirmLabel={flow.kind === 'no_sale' ? t('till.openDrawer') : undefined}
        send={send}
      />
    );
  }
  // The amount may still be null by type, and is then shown as zero.
  if (flow.step === 'approve') {
    return (
      <ApprovalStep
        title={title}
        subtitle={t('till.managerApproves', { amount: money(flow.amount ?? 0) })}
        send={send}
      />
    );
  }
  // What remains is the entry form. Its main button sends `continued` in either case; only the
  // label differs, promising to save and open the drawer just when no manager is asked.
  return (
    <TillScreenFrame
      title={title}
      subtitle={flow.person?.name}
      actions={
        <>
          <CancelButton onPress={toSummaryOrMenu} />
          <TillActionButton onClick={() => send({ type: 'continued' })}>
            {t(asksForManager ? 'till.continue' : 'till.saveAndOpenDrawer')}
          </TillActionButton>
        </>
      }
    >
      <TillAmountField
        label={t('till.amount')}
        amount={flow.amount}
        onChange={(amount) => send({ type: 'edited', changes: { amount } })}
      />
      <Reason {...movement} />
      <TextField
        label={t('till.notePlaceholder')}
        value={flow.note}
        onChangeText={(note) => send({ type: 'edited', changes: { note } })}
      />
    </TillScreenFrame>
  );
}
