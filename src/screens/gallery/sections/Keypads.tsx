/*
 * Opens the price and quantity keypads from buttons that show the current values, and lists
 * category buttons of which one is selected. The confirmed price feeds back into both keypads: as
 * the starting price of the first and the base price of the second.
 */
import { useState } from 'react';
import { Button } from '@/components/buttons';
import { CategoryButton } from '@/components/categories';
import { PriceInputKeypadModal, QtyInputKeypadModal } from '@/components/keypads';
import { formatMoney } from '@/core/money';
import { Specimen } from '../Specimen';

const CATEGORIES = ['Rice', 'Noodles', 'Seasonal specials from the charcoal grill'];

export function Keypads() {
  // Names the open keypad, so at most one shows at a time; undefined means none.
  const [open, setOpen] = useState<'price' | 'quantity'>();
  const [price, setPrice] = useState(1250);
  const [quantity, setQuantity] = useState(1);
  // Holds the name itself, which is also the React key and the test for selection, so the names in
  // CATEGORIES must differ.
  const [category, setCategory] = useState(CATEGORIES[0]);
  const hide = () => setOpen(undefined);

  // Stores the amount before hiding, and React batches the two updates into one render when this
  // runs from an event.
  function takePrice(amount: number) {
    setPrice(amount);
    hide();
  }

  return (
    <>
      <Specimen title="PriceInputKeypadModal and QtyInputKeypadModal">
        <Button onClick={() => setOpen('price')}>Price: {formatMoney(price)}</Button>
        <Button onClick={() => setOpen('quantity')}>Quantity: {quantity}</Button>
        <PriceInputKeypadModal isOpen={open === 'price'} onClose={hide} initialPrice={price} onConfirm={takePrice} />
        <QtyInputKeypadModal isOpen={open === 'quantity'} onClose={hide} basePrice={price} onConfirm={setQuantity} />
      </Specimen>
      <Specimen title="CategoryButton" onScreen>
        {CATEGORIES.map((name) => (
          <CategoryButton
            key={name}
            buttonText={name}
            isSelected={name === category}
            onPress={() => setCategory(name)}
          />
        ))}
      </Specimen>
    </>
  );
}
