import type { KdsTicketStatus } from '@/core/database';
import type { KdsStationSettings } from '@/core/store';

/** What a ticket's button does. */
export type CardAction = 'dismiss' | 'undo' | 'served' | 'start' | 'ready';

interface TicketState {
  /** To be cooked: it stays on the board. */
  isOpen: boolean;
  /** How far its dishes are, as the tills show it. */
  stage: 'waiting' | 'cooking' | 'ready';
  /** Whether the list of finished tickets offers it, to be taken back on the board. */
  canBeRecalled: boolean;
  /** What a station's cook does to it next, if anything. */
  bump?: Record<KdsStationSettings['bumpMode'], CardAction>;
}

const READY = { one_step: 'ready', two_step: 'ready' } as const;

export const TICKET_STATES: Record<KdsTicketStatus, TicketState> = {
  new: { isOpen: true, stage: 'waiting', canBeRecalled: false, bump: { one_step: 'ready', two_step: 'start' } },
  in_progress: { isOpen: true, stage: 'cooking', canBeRecalled: false, bump: READY },
  ready: { isOpen: false, stage: 'ready', canBeRecalled: true, bump: READY },
  served: { isOpen: false, stage: 'ready', canBeRecalled: true },
  voided: { isOpen: false, stage: 'waiting', canBeRecalled: false },
};

export const TICKET_STATUSES = Object.keys(TICKET_STATES) as KdsTicketStatus[];
export const OPEN_STATUSES = TICKET_STATUSES.filter((status) => TICKET_STATES[status].isOpen);
export const RECALLABLE_STATUSES = TICKET_STATUSES.filter((status) => TICKET_STATES[status].canBeRecalled);

export const isReadyStatus = (status: KdsTicketStatus | '') => status !== '' && TICKET_STATES[status].stage === 'ready';
