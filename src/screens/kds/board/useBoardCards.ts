import { useEverySecond } from '@/components/useEverySecond';
import { useQuery } from '@/core/database';
import { finishedBefore, showableTickets } from '@/kds/operations/station/boardQueries';
import { cardOf, type KdsBoardCard } from '@/kds/rules/card';

/** The cards that are to be shown at this moment, oldest first. Time alone renders again only when one comes or goes. */
export function useBoardCards(isShown: (card: KdsBoardCard, now: number) => boolean): KdsBoardCard[] {
  const readySince = useEverySecond(finishedBefore);
  const cards = useQuery((db) => showableTickets(db, readySince)).flatMap((held) => cardOf(held) ?? []);
  const marks = useEverySecond((now) => cards.map((card) => (isShown(card, now) ? '+' : '-')).join(''));
  return cards.filter((_, index) => marks[index] === '+');
}
