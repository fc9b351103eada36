/*
 * Shows badges, notices, a card with a QR code and an empty state. Badges and notices are
 * generated from the shared list of tones, and a further set of badges from the theme's colours,
 * so a new tone or colour appears here without a change.
 */
import { useState } from 'react';
import { Button } from '@/components/buttons';
import { Badge, QrCode } from '@/components/indicators';
import { Card, EmptyState, Notice } from '@/components/surfaces';
import { TONES } from '@/components/tones';
import { useThemeColors } from '@/resources/theme';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';

export function Surfaces() {
  const sample = useSampleText();
  // Hides the last notice for good: nothing sets it back until the section is mounted anew.
  const [isDismissed, setDismissed] = useState(false);
  // flatMap lists all the tones tinted first and then all of them filled, with an icon on the
  // tinted ones only. Every tone thus occurs twice, which is why the key joins it with the flag.
  // useThemeColors is called inside the markup, which is allowed only because it runs on every
  // render; it must not move behind a condition.
  return (
    <>
      <Specimen title="Badge: tinted, filled, and in any colour">
        {[false, true].flatMap((filled) =>
          TONES.map((tone) => (
            <Badge key={`${tone} ${filled}`} tone={tone} filled={filled} icon={filled ? undefined : 'Clock'}>
              {tone}
            </Badge>
          )),
        )}
        {Object.entries(useThemeColors()).map(([name, color]) => (
          <Badge key={name} color={color}>
            {name}
          </Badge>
        ))}
      </Specimen>
      <Specimen title="Notice" layout="grid">
        {TONES.map((tone) => (
          <Notice key={tone} tone={tone}>
            {sample('network.error')}
          </Notice>
        ))}
        {!isDismissed && <Notice onDismiss={() => setDismissed(true)}>{sample('network.noInternet')}</Notice>}
      </Specimen>
      <Specimen title="Card, QrCode and EmptyState" layout="grid">
        <Card title={sample('einvoice.receiptNeed')} description={sample('actions.select')} action={<Badge>3</Badge>}>
          <QrCode label="A link" value="https://example.com/order/12" size={160} />
        </Card>
        <EmptyState
          icon="GlobeOff"
          title={sample('network.noInternet')}
          description={sample('network.error')}
          action={<Button variant="tinted">{sample('network.retry')}</Button>}
        />
      </Specimen>
    </>
  );
}
