/*
 * Renders the head of the user menu: a role badge, the outlet, its company and the operator who is
 * logged in. Outlet and operator come from the session hook, the company from a database query of
 * its own, and the blocks below appear or vanish with what these two deliver.
 */
import { useTranslation } from 'react-i18next';
import { MenuHeading } from '@/components/menu';
import { companyOf, useQuery } from '@/core/database';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import { AppIcon } from '@/resources/icons';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import styles from './user.module.css';

/** Who is working at this terminal, and for whom. */
export function UserProfileHeader() {
  const { t } = useTranslation();
  // operatorInUse can be missing while the outlet uses operators. The "logged in as" line then
  // still appears, with an empty name, and the role badge is left out.
  const { selectedOutlet, isOperatorEnabledForOutlet, operatorInUse } = useActiveOperator();
  // The query yields a list and its first row is taken, so `company` is undefined as long as none
  // is stored. A company in the shared schema gets its title line but not the "by" line.
  const [company] = useQuery((db) => companyOf(db).select(['title', 'company_schema']));
  return (
    <>
      <MenuHeading>{t('navigation.user')}</MenuHeading>
      <section className={styles.profile}>
        <div className={styles.badges}>
          <span className={styles.tile}>
            <AppIcon icon="User" size={22} />
          </span>
          {operatorInUse && (
            <span className={styles.role}>
              {t(operatorInUse.isManager ? 'userScreen.manager' : 'userScreen.operator')}
            </span>
          )}
        </div>
        <h2 className={styles.outlet}>{selectedOutlet?.name}</h2>
        {company?.title && (
          <p className={styles.company}>
            <AppIcon icon="Building2" strokeWidth={2} />
            {company.title}
          </p>
        )}
        {company?.title && company.company_schema !== SHARED_SCHEMA && (
          <p className={styles.byLine}>
            {t('userScreen.by')} {company.title}
          </p>
        )}
        {(isOperatorEnabledForOutlet || operatorInUse) && (
          <p className={styles.operator}>
            {t('userScreen.loggedInAs')}: <b>{operatorInUse?.operatorName}</b>
          </p>
        )}
      </section>
      <p className={styles.note}>{t('userScreen.dashboardConfigNote')}</p>
    </>
  );
}
