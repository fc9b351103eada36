/*
 * Holds the settings for member points: the main switch, what earns points, the earning and
 * redemption rates, and expiry. PointsSection shows the other rows only while points are enabled.
 * Values come from the shared settings hook and each change is saved by itself, naming only the
 * setting concerned. Operators who aren't managers see the values and disabled switches, but no
 * rows for changing numbers.
 */
import { useTranslation } from 'react-i18next';
import { InfoRow, SettingSwitchRow } from '@/components/rows';
import { SettingsSection } from '@/components/settings';
import { getMoneySettings } from '@/core/money';
import { POINTS_UNIT } from '@/members/rules/points';
import { NumberRow } from './NumberRow';
import { useMembershipSettings } from './useMembershipSettings';

function RateRows() {
  const { t } = useTranslation();
  const { settings, isManager, currency, save } = useMembershipSettings();
  // The rates count for 100 minor units, and of some currencies that is no single unit.
  const one = POINTS_UNIT / 10 ** getMoneySettings().precision;
  // With 100 minor units, a currency of two decimals gives one = 1 and the text is just the sign.
  // Without decimals one is 100 and the number goes in front of the sign; with three decimals it
  // is 0.1.
  const each = one === 1 ? currency : `${one} ${currency}`;
  // Collects the values for the rate texts. The rate goes in under two names, rate and rateInt, so
  // a text may use either. Only a rate of exactly 1 takes the singular unit.
  const worded = (rate: number) => ({
    one,
    currency,
    rate,
    rateInt: rate,
    unit: t(rate === 1 ? 'membershipSettings.point' : 'membershipSettings.points'),
  });
  // Both rates come from a whole-number keypad that refuses zero, so neither can be set to 0 here;
  // switching points off is done with the main switch. The notice for the earning rate writes two
  // decimals, so 5 reads as 5.00, whereas the redemption notice uses the number as keyed.
  return (
    <>
      <InfoRow
        faIcon="TrendingUp"
        title={t('membershipSettings.pointsEarnRate')}
        description={t('membershipSettings.pointsEarnRateDesc', worded(settings.pointsEarnRate))}
      />
      {isManager && (
        <NumberRow
          title={t('membershipSettings.changeEarnRate')}
          description={t('membershipSettings.changeEarnRateDesc', { each })}
          keypadTitle={t('membershipSettings.earnRateModal', { each })}
          onNumber={(rate) =>
            save(
              { pointsEarnRate: rate },
              t('membershipSettings.notifierEarnRateChanged', { one, currency, rate: rate.toFixed(2) }),
            )
          }
        />
      )}
      <InfoRow
        faIcon="Coins"
        title={t('membershipSettings.pointsRedemptionRate')}
        description={t('membershipSettings.pointsRedemptionRateDesc', worded(settings.pointsRedeemRate))}
      />
      {isManager && (
        <NumberRow
          title={t('membershipSettings.changeRedemptionRate')}
          description={t('membershipSettings.changeRedemptionRateDesc', { one, currency })}
          keypadTitle={t('membershipSettings.redeemRateModal', { one, currency })}
          onNumber={(rate) =>
            save({ pointsRedeemRate: rate }, t('membershipSettings.notifierRedeemRateSet', worded(rate)))
          }
        />
      )}
    </>
  );
}

function ExpiryRows() {
  const { t } = useTranslation();
  const { settings, isManager, save } = useMembershipSettings();
  // The number of days and the expiry switch are separate settings. Changing one leaves the other
  // as it was, so the days are kept while expiry is switched off.
  const { pointsExpiryExtensionDays: days, isPointsExpiryEnabled } = settings;

  // Zero is a valid answer and means that points never expire, so it gets its own wording. The
  // text is chosen beforehand but shown only if the save succeeds.
  function setDays(days: number) {
    const done =
      days > 0 ? t('membershipSettings.notifierExpiryDaysSet', { days }) : t('membershipSettings.notifierNeverExpire');
    void save({ pointsExpiryExtensionDays: days }, done);
  }

  return (
    <>
      <InfoRow
        faIcon="Hourglass"
        title={t('membershipSettings.pointsExpiry')}
        description={
          days > 0 ? t('membershipSettings.pointsExpiryDesc', { days }) : t('membershipSettings.pointsNeverExpire')
        }
      />
      {isManager && (
        <NumberRow
          allowsZero
          title={t('membershipSettings.changePointsExpiry')}
          description={t('membershipSettings.changePointsExpiryDesc')}
          keypadTitle={t('membershipSettings.expiryDaysModal')}
          onNumber={setDays}
        />
      )}
      <SettingSwitchRow
        faIcon="Timer"
        title={t('membershipSettings.enablePointsExpiry')}
        description={t(`membershipSettings.enablePointsExpiry${isPointsExpiryEnabled ? 'On' : 'Off'}`)}
        isSwitchOn={isPointsExpiryEnabled}
        disabled={!isManager}
        onToggle={(isOn) =>
          save({ isPointsExpiryEnabled: isOn }, t(`membershipSettings.notifierExpiry${isOn ? 'Enabled' : 'Disabled'}`))
        }
      />
    </>
  );
}

/**
 * Each setting name is used both to read the switch's state and as the key that is saved, so it
 * must match the field in the settings exactly. The text is the stem for the title and, with Desc
 * added, the description.
 */
const EARNING_SWITCHES = [
  { setting: 'isAutoAddPointsPayment', text: 'addPointsOnPayment', icon: 'ReceiptText' },
  { setting: 'isAutoAddPointsCredit', text: 'autoAddPointsCredit', icon: 'Wallet' },
] as const;

export function PointsSection() {
  const { t } = useTranslation();
  // The stored flag is negative, so the main switch inverts it both ways: turning the switch on
  // saves isDisablePoints as false. Turning it off hides the rows below without saving anything to
  // their settings.
  const { settings, isManager, save } = useMembershipSettings();
  return (
    <SettingsSection title={t('membershipSettings.pointsSettings')}>
      <SettingSwitchRow
        faIcon="Star"
        title={t('membershipSettings.enablePoints')}
        description={t('membershipSettings.enablePointsDesc')}
        isSwitchOn={!settings.isDisablePoints}
        disabled={!isManager}
        onToggle={(isOn) => save({ isDisablePoints: !isOn })}
      />
      {!settings.isDisablePoints && (
        <>
          {EARNING_SWITCHES.map(({ setting, text, icon }) => (
            <SettingSwitchRow
              key={setting}
              faIcon={icon}
              title={t(`membershipSettings.${text}`)}
              description={t(`membershipSettings.${text}Desc`)}
              isSwitchOn={settings[setting]}
              disabled={!isManager}
              onToggle={(isOn) => save({ [setting]: isOn })}
            />
          ))}
          <RateRows />
          <ExpiryRows />
        </>
      )}
    </SettingsSection>
  );
}
