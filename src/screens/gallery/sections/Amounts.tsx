/*
 * Shows amounts in a column, where digits can be compared from row to row, and in labelled rows of
 * differing emphasis and tone.
 */
import { Amount, AmountRow } from '@/components/amounts';
import { Card } from '@/components/surfaces';
import { formatMoney } from '@/core/money';
import styles from '../gallery.module.css';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';

/**
 * The first nine repeat one digit, from 111111 to 999999. The rest mix digits, from 100000 + 729 *
 * 97 = 170713 up to 765323. All have six digits, and no two are equal, which matters because the
 * amount is also the key.
 */
const COLUMN = Array.from({ length: 20 }, (_, row) => (row < 9 ? (row + 1) * 111_111 : 100_000 + row ** 3 * 97));

export function Amounts() {
  const sample = useSampleText();
  return (
    <Specimen title="Amount and AmountRow" layout="grid">
      <Card title="Twenty amounts">
        <div className={styles.column}>
          {COLUMN.map((amount) => (
            <Amount key={amount}>{formatMoney(amount)}</Amount>
          ))}
        </div>
      </Card>
      <Card className={styles.wide}>
        <div>
          <AmountRow label={sample('payment.subtotal')} amount={formatMoney(111_140)} emphasis="strong" />
          <AmountRow label={sample('payment.cash')} amount={formatMoney(100_000)} />
          <AmountRow label={sample('actions.void')} amount={formatMoney(-1_410)} tone="error" />
          <AmountRow label={sample('payment.grandTotal')} amount={formatMoney(109_730)} emphasis="total" tone="info" />
        </div>
      </Card>
    </Specimen>
  );
}
