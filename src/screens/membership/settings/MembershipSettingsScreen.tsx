/*
 * Puts together the membership settings: the main switch, registration, points, voucher priority,
 * bonus tiers and stored items. Each section calls useMembershipSettings for itself, so the screen
 * passes nothing down to them. Most changes go through that hook's save and are confirmed only
 * after it succeeds; the expiry of stored items is instead dispatched straight to the local store.
 * Anyone can read the values, while the controls that change them are hidden or disabled unless
 * the operator is a manager.
 */
import { useNavigation } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { InfoRow, SettingLinkRow, SettingSwitchRow } from '@/components/rows';
import { SettingsPage, SettingsSection } from '@/components/settings';
import { showNotice } from '@/core/notices';
import { SET_DEFAULT_ITEM_EXPIRY_DAYS, useAppDispatch, useAppSelector } from '@/core/store';
import { BonusTiersSection } from './BonusTiersSection';
import { NumberRow } from './NumberRow';
import { PointsSection } from './PointsSection';
import { useMembershipSettings } from './useMembershipSettings';

/**
 * Here order is the value that gets stored and text is the stem of the translation keys. The bare
 * stem titles the row, Desc describes it and 2 names it in the notice, so a new priority needs all
 * three texts. For example, percentage-then-fixed is announced with percentageThenFixed2.
 */
const PRIORITIES = [
  { order: 'fixed-then-percentage', text: 'fixedThenPercentage', icon: 'Banknote' },
  { order: 'percentage-then-fixed', text: 'percentageThenFixed', icon: 'Percent' },
  { order: 'campaign-order', text: 'campaignOrder', icon: 'List' },
] as const;

function VoucherPrioritySection() {
  const { t } = useTranslation();
  const { isManager, save } = useMembershipSettings();
  // The order is read from the voucher summary, not from the membership settings, though it is
  // saved through them as voucherPriorityOrder.
  const stored = useAppSelector((state) => state.voucherSummary.priorityOrder);
  // A stored value that matches none of the three is described as campaign order.
  const current = PRIORITIES.find(({ order }) => order === stored)?.text ?? 'campaignOrder';
  return (
    <SettingsSection title={t('membershipSettings.voucherStackingPriority')}>
      <InfoRow
        faIcon="TicketPercent"
        title={t('membershipSettings.currentPriority')}
        description={t(`membershipSettings.${current}Desc`)}
      />
      {isManager &&
        PRIORITIES.map(({ order, text, icon }) => (
          <SettingLinkRow
            key={order}
            faIcon={icon}
            title={t(`membershipSettings.${text}`)}
            description={t(`membershipSettings.${text}Desc`)}
            onPress={() =>
              save(
                { voucherPriorityOrder: order },
                t('membershipSettings.voucherPrioritySet', { priority: t(`membershipSettings.${text}2`) }),
              )
            }
          />
        ))}
    </SettingsSection>
  );
}

/** This one setting is the terminal's own. */
function StoredItemsSection() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const { settings, isManager } = useMembershipSettings();
  // Zero stands for no default expiry, which is why the row below allows it.
  const days = settings.defaultItemExpiryDays;

  // The dispatch doesn't wait for the back end, so the success notice can follow at once. Keying
  // 30 announces 30 days, and keying 0 announces that expiry is disabled.
  function setDays(days: number) {
    dispatch(SET_DEFAULT_ITEM_EXPIRY_DAYS(days));
    const title =
      days > 0 ? t('membershipSettings.itemExpirySet', { days }) : t('membershipSettings.itemExpiryDisabled');
    showNotice({ title, alertType: 'success' });
  }

  return (
    <SettingsSection title={t('membershipSettings.membersBottleManager')}>
      <InfoRow
        faIcon="Package"
        title={t('membershipSettings.bottleExpiry')}
        description={
          days > 0 ? t('membershipSettings.bottleExpiryDesc', { days }) : t('membershipSettings.bottleExpiryDisabled')
        }
      />
      {isManager && (
        <NumberRow
          allowsZero
          title={t('membershipSettings.changeBottleExpiry')}
          description={t('membershipSettings.changeBottleExpiryDesc')}
          keypadTitle={t('membershipSettings.itemExpiry')}
          onNumber={setDays}
        />
      )}
    </SettingsSection>
  );
}

export function MembershipSettingsScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  // Without a manager the switch still shows its state but can't be moved. It saves without a
  // success text, so only a failure brings up a notice. The link to registration is open to every
  // operator.
  const { settings, isManager, save } = useMembershipSettings();
  return (
    <SettingsPage title={t('membershipSettings.title')} description={t('membershipSettings.description')}>
      <SettingsSection title={t('membershipSettings.general')}>
        <SettingSwitchRow
          faIcon="Users"
          title={t('membershipSettings.enableMembership')}
          description={t('membershipSettings.enableMembershipDesc')}
          isSwitchOn={settings.isMembershipEnabled}
          disabled={!isManager}
          onToggle={(isOn) => save({ isMembershipEnabled: isOn })}
        />
      </SettingsSection>
      <SettingsSection title={t('membershipSettings.registration')}>
        <SettingLinkRow
          faIcon="UserPlus"
          title={t('membershipSettings.registerNewMember')}
          description={t('membershipSettings.addNewMember')}
          onPress={() => navigation.navigate('MemberRegistration')}
        />
      </SettingsSection>
      <PointsSection />
      <VoucherPrioritySection />
      <BonusTiersSection />
      <StoredItemsSection />
    </SettingsPage>
  );
}
