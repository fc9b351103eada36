/*
 * Shows what a member has in store and opens the dialog for depositing or redeeming items. The
 * stored items are read from the member on each render, then filtered for the cards, while the
 * dialog gets the unfiltered list. Local state holds only the mode in which the dialog opens.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Badge } from '@/components/indicators';
import type { Membership } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { dayText } from '@/members/rules/dates';
import { hasExpired, isOnProfile, readStoredItems } from '@/members/rules/storedItems';
import { ActionCard } from '../ActionCard';
import styles from '../members.module.css';
import { type InventoryMode, MemberInventoryModal } from './MemberInventoryModal';

const ICONS = { deposit: 'Package', redeem: 'PackageOpen' } as const;

export function StoredItemsSection({ member }: { member: Membership }) {
  const { t } = useTranslation();
  // Read once per render, so the filter and the expired mark judge every item against the same
  // moment.
  const now = useTerminal().now();
  // The mode is both the open flag and the dialog's first mode; undefined keeps the dialog
  // unmounted, so each opening starts with fresh state.
  const [mode, setMode] = useState<InventoryMode>();
  const stored = readStoredItems(member.storedItems);
  // An item may pass this filter and still have expired, which is why each card carries its own
  // data-expired mark.
  const shown = stored.filter((item) => isOnProfile(item, now));
  return (
    <section className={styles.section}>
      <h2>{t('membershipSettings.itemInventory')}</h2>
      <div className={styles.cards}>
        {(['deposit', 'redeem'] as const).map((name) => (
          <ActionCard
            key={name}
            icon={ICONS[name]}
            title={t(`membershipSettings.${name}Item`)}
            description={t(`membershipSettings.${name}ItemDesc`)}
            onPress={() => setMode(name)}
          />
        ))}
        {shown.map((item) => (
          <div key={item.itemId} className={styles.stored}>
            <span className={styles.texts}>
              <strong>{item.itemName}</strong>
              <span data-expired={hasExpired(item, now)}>
                {item.expiryDate
                  ? `${t('membershipSettings.expiry')} - ${dayText(item.expiryDate)}`
                  : t('membershipSettings.noExpiry')}
              </span>
            </span>
            <Badge tone="info">{`${item.qty} ${t('membershipSettings.stored')}`}</Badge>
          </div>
        ))}
      </div>
      {mode && (
        <MemberInventoryModal
          memberId={member.id}
          stored={stored}
          firstMode={mode}
          onClose={() => setMode(undefined)}
        />
      )}
    </section>
  );
}
