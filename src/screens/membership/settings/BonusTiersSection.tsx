/*
 * Lists the bonus tiers for credit top-ups and lets a manager add or remove them. Adding takes two
 * keypads in turn: NumberRow asks for the threshold, and once that is known a second keypad asks
 * for the bonus. Each change saves the whole list of tiers, not the single tier.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '@/components/buttons';
import { swallowSecondTap } from '@/components/gestures';
import { InfoRow, SettingRow } from '@/components/rows';
import { SettingsSection } from '@/components/settings';
import type { CreditBonusTier } from '@/core/store';
import { byThreshold } from '@/members/rules/credit';
import { NumberKeypad, NumberRow } from './NumberRow';
import { useMembershipSettings } from './useMembershipSettings';

export function BonusTiersSection() {
  const { t } = useTranslation();
  const { settings, isManager, currency, save } = useMembershipSettings();
  const tiers = settings.creditBonusTiers;
  // Holds the threshold between the two keypads; undefined means the second one is closed. That
  // keypad closes before it reports its number, which clears this state, but its callback still
  // has the threshold from the render that showed it. A refused bonus also closes it, so the
  // threshold must then be keyed again.
  const [newThreshold, setNewThreshold] = useState<number>();

  function add(tier: CreditBonusTier) {
    void save({ creditBonusTiers: [...tiers, tier] }, t('membershipSettings.tierAddedSuccess', { currency, ...tier }));
  }

  // The tier is matched by object identity, so of two tiers with equal numbers only the pressed
  // one goes. It must therefore be an object out of the settings, not a copy.
  function remove(tier: CreditBonusTier) {
    // The next tier moves up under the finger.
    swallowSecondTap();
    void save({ creditBonusTiers: tiers.filter((other) => other !== tier) }, t('membershipSettings.tierRemoved'));
  }

  // Rows are sorted by threshold for display, while each key is the tier's place in the stored
  // list. The description adds the two numbers: a threshold of 100 with a bonus of 10 gives a
  // total of 110.
  return (
    <SettingsSection title={t('membershipSettings.creditTopUpBonusTiers')}>
      {tiers.length === 0 && (
        <InfoRow
          faIcon="Gift"
          title={t('membershipSettings.noBonusTiers')}
          description={t('membershipSettings.bonusTiersDisabledDesc')}
        />
      )}
      {byThreshold(tiers).map((tier) => (
        <SettingRow
          key={tiers.indexOf(tier)}
          faIcon="Gift"
          title={t('membershipSettings.bonusTierSummary', { currency, ...tier })}
          description={t('membershipSettings.bonusTierDescription', { currency, total: tier.threshold + tier.bonus })}
        >
          {isManager && <IconButton icon="X" label={t('member.removeTier')} onClick={() => remove(tier)} />}
        </SettingRow>
      ))}
      {isManager && (
        <NumberRow
          title={t('membershipSettings.addBonusTier')}
          description={t('membershipSettings.addBonusTierDesc')}
          keypadTitle={t('membershipSettings.newTierThreshold', { currency })}
          onNumber={setNewThreshold}
        />
      )}
      {newThreshold !== undefined && (
        <NumberKeypad
          title={t('membershipSettings.newTierBonus', { currency })}
          onNumber={(bonus) => add({ threshold: newThreshold, bonus })}
          onClose={() => setNewThreshold(undefined)}
        />
      )}
    </SettingsSection>
  );
}
