/*
 * Shows the member of the current sale and a searchable list of campaigns with the uses left for
 * each. The data comes from useCampaignListing, and the page itself keeps only the search text and
 * the switch that folds the list away. VirtualList asks for rows by index into the filtered array;
 * a row's remaining uses are worked out as it is rendered and passed to CampaignCard, which judges
 * the standing.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Amount } from '@/components/amounts';
import { Switch, TextField } from '@/components/fields';
import { Spinner } from '@/components/indicators';
import { VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import type { Membership } from '@/core/database';
import { formatMoney } from '@/core/money';
import { sumBy } from '@/core/numbers';
import { useCampaignListing } from '@/vouchers/hooks/useCampaignListing';
import { listedCampaigns } from '@/vouchers/rules/listing';
import { CampaignCard } from './CampaignCard';
import styles from './campaigns.module.css';

/**
 * Given to VirtualList for every card whatever its content, so check it when the card's layout
 * changes.
 */
const CARD_HEIGHT = 136;

function CurrentMember({ member, grandTotal }: { member: Membership | null; grandTotal: number }) {
  const { t } = useTranslation();
  return (
    <div className={styles.member} data-present={member !== null}>
      <div>
        <h3>{member ? member.name : t('CampaignListing.noMember')}</h3>
        <p>
          {member
            ? `${t('CampaignListing.grandTotal')}: ${formatMoney(grandTotal)}`
            : t('CampaignListing.noMemberDesc')}
        </p>
      </div>
      {member && (
        <div className={styles.balance}>
          <Amount>{formatMoney(member.memberCredit)}</Amount>
          <p>{`${member.memberPoints} (${t('CampaignListing.points')})`}</p>
        </div>
      )}
    </div>
  );
}

/** What runs, and whether the sale in progress could use it. Campaigns are applied at the checkout. */
export function CampaignListing() {
  const { t } = useTranslation();
  const { vouchers, member, memberCopies, grandTotal, getRemainingUses, isSyncing, fetchFromSupabase } =
    useCampaignListing();
  const [isListed, setListed] = useState(true);
  const [search, setSearch] = useState('');
  // Switching the list off empties the array, so the count is 0 and no row is drawn. The search
  // text survives and applies again afterwards. The heading counts vouchers instead, so with 12
  // campaigns and 3 matches it still says 12.
  const listed = isListed ? listedCampaigns(vouchers, search, t) : [];
  const campaigns = t('CampaignListing.campaigns');

  // An element, not a component declared in here: such a component would be a new type at each
  // render, and the search field would remount and lose focus while typing.
  const header = (
    <div className={styles.header}>
      <h1>{t('CampaignListing.title')}</h1>
      <h2>{t('CampaignListing.currentMember')}</h2>
      <CurrentMember member={member} grandTotal={grandTotal} />
      <div className={styles.listRow}>
        <h2>{`${campaigns} (${vouchers.length})`}</h2>
        {isSyncing && <Spinner />}
        <Switch label={campaigns} isOn={isListed} onToggle={setListed} />
      </div>
      {isListed && (
        <TextField
          icon="Search"
          label={t('menuList.search')}
          placeholder={t('CampaignListing.searchPlaceholder')}
          value={search}
          onChangeText={setSearch}
        />
      )}
    </div>
  );

  function renderCampaign(index: number) {
    const item = listed[index];
    // An index past the end of the list draws nothing.
    if (!item) return null;
    const copies = memberCopies.filter((copy) => copy.voucherId === item.id && copy.memberId === member?.id);
    // An assigned campaign adds up the member's copies: two copies with 1 and 2 uses left show 3.
    // Without a member no owned copy matches, so there is nothing to add up. Other campaigns are
    // counted without a copy.
    const usesLeft =
      item.audience === 'assigned' ? sumBy(copies, ({ id }) => getRemainingUses(item, id)) : getRemainingUses(item);
    return <CampaignCard item={item} hasMember={member !== null} grandTotal={grandTotal} usesLeft={usesLeft} />;
  }

  return (
    <VirtualList
      label={campaigns}
      className={styles.page}
      header={header}
      count={listed.length}
      rowHeight={CARD_HEIGHT}
      renderItem={renderCampaign}
      empty={isListed && !isSyncing && <EmptyState icon="Tags" title={t('CampaignListing.noCampaigns')} />}
      onRefresh={fetchFromSupabase}
    />
  );
}
