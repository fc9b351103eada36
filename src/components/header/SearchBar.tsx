import { useRoute } from '@react-navigation/core';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  RESET_SEARCH_ITEM_FILTER,
  RESET_SEARCH_TRANSACTION_FILTER,
  SET_SEARCH_ITEM_FILTER,
  SET_SEARCH_TRANSACTION_FILTER,
  useAppDispatch,
  useAppSelector,
} from '@/core/store';
import { IconButton } from '../buttons';
import styles from './SearchBar.module.css';

const APPLY_AFTER_MS = 500;
const RESET_AFTER_MS = 180_000;
const WIDE_WINDOW = 600;

const SEARCHES = {
  ItemScreen: {
    set: (text: string) => SET_SEARCH_ITEM_FILTER({ searchItemFilterInput: text }),
    reset: RESET_SEARCH_ITEM_FILTER,
    field: 'searchItemFilterInput',
    inputMode: 'search',
    width: { wide: 240, narrow: 180 },
  },
  Transactions: {
    set: (text: string) => SET_SEARCH_TRANSACTION_FILTER({ searchTransactionFilterInput: text }),
    reset: RESET_SEARCH_TRANSACTION_FILTER,
    field: 'searchTransactionFilterInput',
    inputMode: 'numeric',
    width: { wide: 150, narrow: 140 },
  },
} as const;

export function hasSearch(routeName: string): routeName is keyof typeof SEARCHES {
  return Object.hasOwn(SEARCHES, routeName);
}

function useTimer() {
  const [timer] = useState(() => {
    let pending: ReturnType<typeof setTimeout> | undefined;
    const cancel = () => clearTimeout(pending);
    const restart = (callback: () => void, delayMs: number) => {
      cancel();
      pending = setTimeout(callback, delayMs);
    };
    return { cancel, restart };
  });
  useEffect(() => timer.cancel, [timer]);
  return timer;
}

function CollapsibleSearch({ search }: { search: (typeof SEARCHES)[keyof typeof SEARCHES] }) {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const [isOpen, setOpen] = useState(false);
  const [openWidth] = useState(() => search.width[window.innerWidth >= WIDE_WINDOW ? 'wide' : 'narrow']);
  const toggle = useRef<HTMLButtonElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const isApplied = useAppSelector((state) => state.searchFilter[search.field] !== '');
  const applyTimer = useTimer();
  const resetTimer = useTimer();

  // A new bar is empty, but the store keeps its text over a restart or a logout.
  useEffect(() => void dispatch(search.reset()), [dispatch, search]);

  function resetAll() {
    setOpen(false);
    for (const { reset } of Object.values(SEARCHES)) dispatch(reset());
  }

  function onType(text: string) {
    applyTimer.restart(() => dispatch(text ? search.set(text) : search.reset()), APPLY_AFTER_MS);
    resetTimer.restart(resetAll, RESET_AFTER_MS);
  }

  function close() {
    // Else the last keystroke would leave a search behind a collapsed bar, and the old timer close the next one.
    applyTimer.cancel();
    resetTimer.cancel();
    setOpen(false);
    dispatch(search.reset());
  }

  // The screen may end a search itself. Its text must not stay behind, over a list that it no longer filters.
  useEffect(() => {
    if (!isApplied && input.current?.value.trim()) close();
  }, [isApplied]);

  function onKeyDown({ key, nativeEvent }: KeyboardEvent) {
    if (key !== 'Escape' || nativeEvent.isComposing) return;
    close();
    toggle.current?.focus();
  }

  return (
    <div className={styles.bar} style={{ width: isOpen ? openWidth : undefined }}>
      <IconButton
        ref={toggle}
        icon={isOpen ? 'X' : 'Search'}
        label={t(isOpen ? 'actions.close' : 'menuList.search')}
        className={styles.toggle}
        onClick={isOpen ? close : () => setOpen(true)}
      />
      {isOpen && (
        <input
          ref={input}
          // biome-ignore lint/a11y/noAutofocus: the field appears because the user asked to type
          autoFocus
          aria-label={t('menuList.search')}
          placeholder={`${t('menuList.search')}...`}
          inputMode={search.inputMode}
          autoComplete="off"
          spellCheck={false}
          className={styles.input}
          onChange={(event) => onType(event.target.value.trim())}
          onKeyDown={onKeyDown}
        />
      )}
    </div>
  );
}

/** Writes what is typed into `searchFilter`, from where the screen of its route reads it. */
export function SearchBar() {
  const { name } = useRoute();
  // The next guest's order starts without the last one's search.
  const billId = useAppSelector((state) => (name === 'ItemScreen' ? state.openTrans.transactionId : ''));
  return hasSearch(name) ? (
    <CollapsibleSearch key={billId} search={SEARCHES[name]} />
  ) : (
    <div className={styles.spacer} />
  );
}
