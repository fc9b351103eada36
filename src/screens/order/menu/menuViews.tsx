/*
 * Supplies the heading of the item list and the two views that can take the place of its items:
 * nothing found, or still loading. Heading and empty view take the category's name from one shared
 * hook, so they agree on it and on its translation.
 */
import { useTranslation } from 'react-i18next';
import { AnimationView } from '@/components/animation';
import { EmptyState } from '@/components/surfaces';
import { useCount } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { ALL_CATEGORY_ID } from '@/ordering/rules/categoryBar';
import { LOADING_LOTTIE_DARK, LOADING_LOTTIE_LIGHT } from '@/resources/animations';
import { AppIcon } from '@/resources/icons';
import styles from './menu.module.css';

function useCategoryName() {
  const { t } = useTranslation();
  const { selectedCategoryId, selectedCategoryTitleName } = useAppSelector((state) => state.categoryFilter);
  // The stored name is in the language of the moment when it was chosen.
  return selectedCategoryId === ALL_CATEGORY_ID ? t('category.all') : selectedCategoryTitleName;
}

/**
 * The hook call inside the markup is allowed because it stands on the left of || and so runs on
 * each render. An empty category name falls back to the general word for items.
 */
export function MenuHeading() {
  const { t } = useTranslation();
  return (
    <h2 className={styles.heading}>
      <AppIcon icon="Utensils" size={18} />
      {useCategoryName() || t('itemDetails.items')}
    </h2>
  );
}

export function MenuEmptyView() {
  const { t } = useTranslation();
  const category = useCategoryName() || t('menuList.thisCategory');
  // The text is not trimmed, so a search made of spaces still counts as searching and gets the "no
  // result" wording.
  const isSearching = useAppSelector((state) => state.searchFilter.searchItemFilterInput !== '');
  // Counts the items of the whole database, whatever the category or search. The hint about
  // configuration therefore appears when there is no menu at all, and not when one category
  // happens to be empty.
  const hasNoMenu = useCount((db) => db.query('ItemV2')) === 0;
  return (
    <EmptyState
      icon={isSearching ? 'Search' : 'PackageOpen'}
      title={t(isSearching ? 'menuList.noResult' : 'menuList.noItem', { category })}
      description={hasNoMenu && t('userScreen.dashboardConfigNote')}
    />
  );
}

export function MenuLoadingView() {
  const { t } = useTranslation();
  const size = { width: 100, height: 100 };
  return (
    <EmptyState
      icon={<AnimationView source={LOADING_LOTTIE_LIGHT} darkSource={LOADING_LOTTIE_DARK} style={size} autoPlay loop />}
      title={t('menuList.loading')}
    />
  );
}
