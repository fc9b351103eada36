import { useRecord } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useOperations } from '@/core/useOperations';
import { applyLineEdit } from '../operations/lineEditing';

const OPERATIONS = { applyLineEdit };

/** A line of the cart, or a sent one while it is unpaid, as it stands now. */
export function useEditedLine(lineId: string) {
  const cartLine = useAppSelector((state) => state.cartList.cartItems.find(({ id }) => id === lineId));
  const stored = useRecord('TransItemV2', lineId);
  const sentLine = stored?.status === 'Unpaid' ? stored : undefined;
  return { line: sentLine ?? cartLine, isSent: sentLine !== undefined, ...useOperations(OPERATIONS) };
}
