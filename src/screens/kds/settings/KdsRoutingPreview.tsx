/*
 * Previews where menu items would go, using the current kitchen layout and the saved printers. The
 * search text selects items from the database, routesOf works out the routes of each item, and the
 * word functions turn them into lines of text.
 */
import type { TFunction } from 'i18next';
import { useDeferredValue, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { TextField } from '@/components/fields';
import { Card } from '@/components/surfaces';
import { useQuery } from '@/core/database';
import { type KdsDestination, useAppSelector } from '@/core/store';
import { FILTERABLE_ORDER_TYPES } from '@/kds/rules/orderType';
import type { KitchenLayout } from '@/kds/rules/routing';
import { type ItemRoute, routesOf } from '@/kds/rules/screenSetup';
import forms from '../forms.module.css';
import styles from './settings.module.css';

const SHOWN_AT_FIRST = 12;
const SHOWN_MATCHES = 30;

/**
 * Lists the order types in the sequence of FILTERABLE_ORDER_TYPES, whatever order they were stored
 * in. With no filter the brackets are left out as well.
 */
function wordScreen({ name, orderTypes }: KdsDestination, t: TFunction): string {
  const types = FILTERABLE_ORDER_TYPES.filter((type) => orderTypes.includes(type));
  const filter = types.map((type) => t(`kds.orderType.${type}`)).join(', ');
  return `${t('kds.preview.screen')} ${name}${filter && ` (${filter})`}`;
}

/**
 * Screens come before paper. A route with neither still gives a line, worded as going nowhere.
 */
function wordRoute({ kpId, screens, paper }: ItemRoute, t: TFunction): string {
  const places = [...screens.map((screen) => wordScreen(screen, t)), ...(paper ? [t(`kds.preview.${paper}`)] : [])];
  return `${kpId} → ${places.join(' · ') || t('kds.preview.nowhere')}`;
}

export function KdsRoutingPreview({ layout }: { layout: KitchenLayout }) {
  const { t } = useTranslation();
  const printers = useAppSelector(({ savedPrinterSlice }) => savedPrinterSlice.printers);
  const [typed, setTyped] = useState('');
  // Deferring lets the field keep up with typing while the query follows. Text of spaces only
  // trims to an empty string and shows the first SHOWN_AT_FIRST items.
  const search = useDeferredValue(typed.trim());
  const items = useQuery((db) => {
    const all = db.query('ItemV2').select(['titleName', 'kpList']);
    return search
      ? all.where('titleName CONTAINS[c] $0', search).slice(0, SHOWN_MATCHES)
      : all.slice(0, SHOWN_AT_FIRST);
  });

  // Screens with a role other than prep are gathered into one line, which is added to every item.
  const others = layout.destinations.flatMap(({ name, role }) =>
    role === 'prep' ? [] : `${name} (${t(`kds.role.${role}`)})`,
  );
  const alsoTo = others.length > 0 ? [`${t('kds.preview.alsoTo')} ${others.join(', ')}`] : [];
  const linesOf = (kpList: readonly number[]) => [
    ...routesOf(kpList, layout, printers).map((route) => wordRoute(route, t)),
    ...alsoTo,
  ];

  // The fallback text appears only when an item has no line at all, so not while a screen of
  // another role exists. Zeros in kpList count as no kitchen: [0, 0] gives noKitchen, [0, 3] gives
  // notAssigned.
  return (
    <Card title={t('kds.preview.title')} description={t('kds.preview.description')}>
      <TextField label={t('kds.preview.search')} icon="Search" value={typed} onChangeText={setTyped} />
      <ul className={forms.list}>
        {items.map(({ id, titleName, kpList }) => (
          <li key={id}>
            <b>{titleName}</b>
            <p className={styles.routes}>
              {linesOf(kpList).join('\n') ||
                t(kpList.some(Boolean) ? 'kds.preview.notAssigned' : 'kds.preview.noKitchen')}
            </p>
          </li>
        ))}
      </ul>
    </Card>
  );
}
