/*
 * Raises the app's notices on demand, one of each type or all together, and shows the kitchen pill
 * in its grave and its ordinary form. The texts are looked up at the press, so they follow the
 * chosen language and the long texts.
 */
import { Button } from '@/components/buttons';
import { KitchenPill } from '@/components/overlay';
import { type AlertType, showNotice } from '@/core/notices';
import type { TextKey } from '@/resources/texts';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';

/**
 * The type is also the caption and the key of its button, so each may appear once. Only the error
 * has a description and sets its own duration.
 */
const NOTICES: { alertType: AlertType; title: TextKey; description?: TextKey; duration?: number }[] = [
  { alertType: 'success', title: 'connectivitySettings.pushDataSuccess' },
  { alertType: 'warn', title: 'userAuth.pleaseInputPinCode' },
  { alertType: 'error', title: 'sync.failed', description: 'notifier.syncFailed', duration: 60_000 },
  { alertType: 'info', title: 'notifier.printingKP' },
];

export function Banners() {
  const sample = useSampleText();
  // The type and any duration pass through as they are. A notice without a description hands on
  // undefined, since there is no key to look up.
  const raise = ({ title, description, ...rest }: (typeof NOTICES)[number]) =>
    showNotice({ ...rest, title: sample(title), description: description && sample(description) });
  return (
    <>
      <Specimen title="showNotice">
        {NOTICES.map((notice) => (
          <Button key={notice.alertType} variant="tinted" onClick={() => raise(notice)}>
            {notice.alertType}
          </Button>
        ))}
        <Button onClick={() => NOTICES.forEach(raise)}>All at once</Button>
      </Specimen>
      <Specimen title="KitchenPill">
        {[true, false].map((isGrave) => (
          <KitchenPill key={String(isGrave)} isGrave={isGrave} onClick={() => {}}>
            {sample('kds.banner.compactCloud')}
          </KitchenPill>
        ))}
      </Specimen>
    </>
  );
}
