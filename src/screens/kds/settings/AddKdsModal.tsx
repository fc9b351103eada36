/*
 * Walks the user through adding a kitchen screen in one dialog whose content is derived from state
 * on each render. With neither address nor screen set it shows the search and the manual address
 * fields; a chosen address brings up the code field; a successful pairing sets the screen and
 * brings up the station choice. Each step supplies its own description, body, back action and next
 * action, and the dialog renders them without knowing which step it is. The next action is left
 * undefined while the step is incomplete, which disables the submit button.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { TextField } from '@/components/fields';
import { Spinner } from '@/components/indicators';
import { SettingLinkRow } from '@/components/rows';
import { Notice } from '@/components/surfaces';
import { formatErrorMessage } from '@/core/errors';
import type { KdsDestination } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { useScreenSearch } from '@/kds/hooks/useScreenSearch';
import { pairScreen, saveScreen } from '@/kds/operations/pairing';
import { kdsErrorText } from '@/kds/rules/errorText';
import { KDS_PORT, type KdsAddress } from '@/kds/rules/protocol';
import { formatAddress, PAIR_CODE_DIGITS, typedAddress } from '@/kds/rules/screenSetup';
import { AppIcon } from '@/resources/icons';
import { StationChips } from '../formParts';
import forms from '../forms.module.css';
import { AddressFields } from './AddressFields';
import styles from './settings.module.css';

/**
 * Hands the whole found screen to onChoose, which accepts it because a screen carries the address
 * fields. From there a found screen and a typed address take the same path to the code step. The
 * description drops empty parts, so a screen without stations shows its address with no trailing
 * dot.
 */
function FoundScreens({ onChoose }: { onChoose(address: KdsAddress): void }) {
  const { t } = useTranslation();
  const { screens, isSearching, searchAgain } = useScreenSearch();
  return (
    <div>
      <div role="status" className={styles.search}>
        {isSearching && <Spinner />}
        <span>{isSearching ? t('kds.add.searching') : t('kds.add.foundCount', { count: screens.length })}</span>
        {!isSearching && (
          <Button variant="tinted" icon="Search" onClick={searchAgain}>
            {t('kds.add.searchAgain')}
          </Button>
        )}
      </div>
      {screens.map((screen) => (
        <SettingLinkRow
          key={screen.kdsId}
          faIcon={<AppIcon icon="Monitor" size={24} />}
          title={screen.name}
          description={[formatAddress(screen), screen.stations.join(', ')].filter(Boolean).join(' · ')}
          onPress={() => onChoose(screen)}
        />
      ))}
    </div>
  );
}

/**
 * Filters before it cuts, so separators in a pasted code don't use up places: "12-34" becomes
 * "1234", and only digits count towards PAIR_CODE_DIGITS. The pair action relies on this, because
 * it tests nothing but the length of the code.
 */
function CodeField({ code, onChange, error }: { code: string; onChange(code: string): void; error: string }) {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  // The empty dependency list focuses the input once, when the code step mounts it. Focusing on
  // every change would pull the cursor back from the buttons.
  useEffect(() => field.current?.focus(), []);
  return (
    <TextField
      ref={field}
      label={t('kds.station.code')}
      placeholder="000000"
      inputMode="numeric"
      className={styles.code}
      value={code}
      error={error}
      onChangeText={(text) => onChange(text.replace(/\D/g, '').slice(0, PAIR_CODE_DIGITS))}
    />
  );
}

interface StationsProps {
  screen: KdsDestination;
  kitchenIds: readonly string[];
  onChange(screen: KdsDestination): void;
}

/**
 * Only the prep role has stations to choose; the other roles get a hint under their own
 * translation key. The chosen names go back as a copy of the screen, so the pending destination
 * stays one object until it is saved.
 */
function Stations({ screen, kitchenIds, onChange }: StationsProps) {
  const { t } = useTranslation();
  if (screen.role !== 'prep') return <p className={forms.hint}>{t(`kds.role.${screen.role}Hint`)}</p>;
  if (kitchenIds.length === 0) return <Notice tone="error">{t('kds.add.noKitchenIds')}</Notice>;
  return (
    <StationChips
      kitchenIds={kitchenIds}
      chosen={screen.logicalNames}
      onChange={(logicalNames) => onChange({ ...screen, logicalNames })}
    />
  );
}

interface AddKdsModalProps {
  isOpen: boolean;
  onClose(): void;
  kitchenIds: readonly string[];
}

/** Pairing in three steps: find the screen, type its code, choose what it shows. */
export function AddKdsModal({ isOpen, onClose, kitchenIds }: AddKdsModalProps) {
  const { t } = useTranslation();
  const terminal = useTerminal();
  // The port is kept as text so that the field can be empty while someone is typing.
  const [typed, setTyped] = useState({ ip: '', port: String(KDS_PORT) });
  const [address, setAddress] = useState<KdsAddress>();
  const [code, setCode] = useState('');
  const [error, setError] = useState('');
  const [isPairing, setPairing] = useState(false);
  const [screen, setScreen] = useState<KdsDestination>();

  // Both outcomes are handled inside then, so a refused pairing still reaches setPairing(false)
  // and the buttons come back. On failure screen stays undefined, which keeps the code step open
  // with the error under the field.
  async function pair(at: KdsAddress) {
    setError('');
    setPairing(true);
    await pairScreen(terminal, at, code).then(setScreen, (failure) =>
      setError(kdsErrorText(formatErrorMessage(failure), t)),
    );
    setPairing(false);
  }

  // Clearing the address is what returns to the find step. The typed address and the code are
  // kept, but the error goes, since it belonged to the attempt at the former address.
  function goBack() {
    setAddress(undefined);
    setError('');
  }

  function save(destination: KdsDestination) {
    saveScreen(terminal, destination);
    onClose();
  }

  // The order of the checks matters: address stays set after pairing, so screen has to be tested
  // first or the dialog would remain on the code step.
  function currentStep() {
    if (screen) {
      const isStation = screen.role === 'prep';
      // A prep screen needs at least one station before it can be saved; other roles are complete
      // as soon as they are paired.
      const isComplete = !isStation || screen.logicalNames.length > 0;
      return {
        description: t(`kds.add.${isStation ? 'stations' : 'paired'}Description`, { name: screen.name }),
        body: <Stations screen={screen} kitchenIds={kitchenIds} onChange={setScreen} />,
        back: { label: t('kds.common.cancel'), go: onClose },
        next: { label: t('kds.common.save'), go: isComplete ? () => save(screen) : undefined },
      };
    }
    if (address) {
      return {
        description: t('kds.add.codeDescription', { address: formatAddress(address) }),
        body: <CodeField code={code} onChange={setCode} error={error} />,
        back: { label: t('kds.common.back'), go: goBack },
        next: { label: t('kds.add.pair'), go: code.length === PAIR_CODE_DIGITS ? () => pair(address) : undefined },
      };
    }
    // A falsy result from typedAddress passes straight through to go, so Next is enabled only when
    // the typed text yields an address.
    const manual = typedAddress(typed.ip, typed.port, KDS_PORT);
    return {
      description: t('kds.add.findDescription'),
      body: (
        <>
          <FoundScreens onChoose={setAddress} />
          <b>{t('kds.add.manual')}</b>
          <AddressFields value={typed} onChange={setTyped} />
        </>
      ),
      back: { label: t('kds.common.cancel'), go: onClose },
      next: { label: t('kds.common.next'), go: manual && (() => setAddress(manual)) },
    };
  }

  const { description, body, back, next } = currentStep();
  return (
    <Dialog
      isOpen={isOpen}
      onClose={onClose}
      title={t('kds.add.title')}
      description={description}
      busy={isPairing}
      onSubmit={() => next.go?.()}
      actions={
        <>
          <Button variant="tinted" disabled={isPairing} onClick={back.go}>
            {back.label}
          </Button>
          <Button type="submit" disabled={!next.go} busy={isPairing}>
            {next.label}
          </Button>
        </>
      }
    >
      {body}
    </Dialog>
  );
}
