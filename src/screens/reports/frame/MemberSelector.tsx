/*
 * Lets the user choose a member through a button that opens a searchable list. The choice itself
 * is not kept here: the id goes up through `onSelect`, and the parent passes the matching record
 * back as `member`. The query supplies the ids, and each row then reads its own name and phone.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Dialog } from '@/components/dialogs';
import { TextField } from '@/components/fields';
import { VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { type Membership, useQuery, useRecord } from '@/core/database';
import { AppIcon } from '@/resources/icons';
import styles from './frame.module.css';

/**
 * One height serves for all rows, so a row must not grow with its content.
 */
const ROW_HEIGHT = 54;

interface Selecting {
  onSelect(id: string): void;
}

/**
 * Reads its record by id with just the two fields it shows, so only rendered rows load them.
 */
function MemberPickerRow({ id, onSelect }: Selecting & { id: string }) {
  const member = useRecord('Membership', id, ['name', 'phone']);
  return (
    <button type="button" className={styles.member} onClick={() => onSelect(id)}>
      {member?.name}
      <span className={styles.caption}>{member?.phone}</span>
    </button>
  );
}

function MemberPickerModal({ onSelect, onClose }: Selecting & { onClose(): void }) {
  const { t } = useTranslation();
  // Also the key of the list below. Each change of the text mounts a new list, so nothing such as
  // a scroll position carries over from the earlier results.
  const [search, setSearch] = useState('');
  // One text is matched against both fields, anywhere within them. `[c]` ignores case, so "ann"
  // finds "Joanna".
  const found = useQuery((db) =>
    db.query('Membership').where('name CONTAINS[c] $0 OR phone CONTAINS $0', search).select([]),
  );
  return (
    <Dialog isOpen title={t('memberReport.selectMember')} onClose={onClose}>
      <div className={styles.picker}>
        <TextField
          label=""
          icon="Search"
          placeholder={t('memberReport.searchMemberDesc')}
          value={search}
          onChangeText={setSearch}
        />
        <VirtualList
          key={search}
          label={t('membershipReport.members')}
          count={found.length}
          rowHeight={ROW_HEIGHT}
          renderItem={(index) => <MemberPickerRow id={found[index]?.id ?? ''} onSelect={onSelect} />}
          empty={<EmptyState icon="Users" title={t('memberReport.noMembersFound')} />}
        />
      </div>
    </Dialog>
  );
}

export function MemberSelector({ member, onSelect }: Selecting & { member?: Membership }) {
  const { t } = useTranslation();
  const [isPicking, setPicking] = useState(false);

  // Closes the picker as well as passing the id on, since the modal does not close itself on a
  // choice.
  function pick(id: string) {
    setPicking(false);
    onSelect(id);
  }

  return (
    <>
      <button type="button" className={styles.trigger} onClick={() => setPicking(true)}>
        <AppIcon icon="User" size={22} />
        <span className={styles.selected}>
          {member ? `${member.name}  •  ${member.phone}` : t('memberReport.selectMember')}
        </span>
        <AppIcon icon="Search" size={20} />
      </button>
      {isPicking && <MemberPickerModal onSelect={pick} onClose={() => setPicking(false)} />}
    </>
  );
}
