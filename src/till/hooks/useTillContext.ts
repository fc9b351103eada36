/*
 * Joins the store's till facts with the outlet's settings record, and keeps the same context
 * object until one of them changes.
 */
import { useMemo } from 'react';
import { shallowEqual } from 'react-redux';
import { useRecord } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { type TillContext, tillFactsOf, toTillContext } from '../rules/tillContext';

export function useTillContext(): TillContext {
  // Facts with equal fields keep their old object.
  const facts = useAppSelector(tillFactsOf, shallowEqual);
  const stored = useRecord('TillSettingsV2', facts.outletId, ['companySchema', 'settings']);
  return useMemo(() => toTillContext(facts, stored), [facts, stored]);
}
