/*
 * Previews a receipt on screen: the shop's names, headers and footers come from the database,
 * while the bill in the middle is fixed sample text. The selected POS id picks the shop record,
 * and the text helpers lay its lines out for WIDE_PAPER. ZigzagEdge supplies the paper around it
 * all.
 */
import { useTranslation } from 'react-i18next';
import { posDetailsOf, useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { shopFooters, shopHeaders, shopNames } from '@/printing/rules/documents/parts';
import { WIDE_PAPER } from '@/printing/rules/paperFormat';
import { ReceiptPreviewMark } from '@/resources/mark';
import { LIGHT_COLORS, useColorScheme } from '@/resources/theme';
import styles from './receiptSample.module.css';
import { ZigzagEdge } from './ZigzagEdge';

/**
 * Draws a separator out of repeated characters, 43 dashes by default, and hides it from screen
 * readers, which would otherwise read them out.
 */
const Rule = ({ stroke = '-', length = 43 }) => (
  <p aria-hidden className={styles.rule}>
    {stroke.repeat(length)}
  </p>
);

const Row = ({ left, right }: { left: string; right: string }) => (
  <p className={styles.row}>
    <span>{left}</span>
    <span>{right}</span>
  </p>
);

/**
 * The amounts are literals, so they must be kept consistent by hand: 2 × 12.50 = 25.00, plus 10%
 * (2.50) and 6% of 25.00 (1.50) gives 29.00.
 */
function SampleBill() {
  return (
    <div className={styles.bill}>
      <p className={styles.heading}>TABLE 5</p>
      <Row left={'Pax: 2\tOP: Aisha'} right="POS: POS002" />
      <Row left="Receipt: #A1-0000050" right="21/08/2026, 12:45" />
      <Rule />
      <Row left={'2\tBadminton Racket'} right="RM12.50" />
      <Rule />
      <Row left="Subtotal:" right="RM25.00" />
      <Row left="10% Svc Charge:" right="RM2.50" />
      <Row left="6% SST:" right="RM1.50" />
      <Rule />
      <Row left="Total:" right="RM29.00" />
      <Row left="CASH:" right="RM30.00" />
      <Rule stroke="=" length={31} />
    </div>
  );
}

/** This terminal's own receipt texts around a sample bill, as the printer will get them. */
export function ReceiptSamplePreview() {
  const { t } = useTranslation();
  const posId = useAppSelector(({ generalSetting }) => generalSetting.isSelected_POSID);
  const [shop] = useQuery((db) => posDetailsOf(db, posId));
  // The paper stays light in both colour schemes, which is why its text takes the primary font
  // colour from LIGHT_COLORS and not from the active theme.
  const surfaceColor = useColorScheme() === 'dark' ? '#FFF' : '#F0F0F0';
  // The query may give no row, for instance when no record matches the POS id; the preview is then
  // left out.
  if (!shop) return null;
  return (
    <div className={styles.desk}>
      <ZigzagEdge width={360} surfaceColor={surfaceColor} style={{ color: LIGHT_COLORS.primaryFont }}>
        <div className={styles.paper}>
          <p className={styles.heading}>{shopNames(WIDE_PAPER, shop).join('\n')}</p>
          <ReceiptPreviewMark width={100} height={100} opacity={0.75} />
          <p>{shopHeaders(WIDE_PAPER, shop).join('\n')}</p>
          <SampleBill />
          <p>{[...shopFooters(WIDE_PAPER, shop), t('printingText.poweredBy')].join('\n')}</p>
        </div>
      </ZigzagEdge>
    </div>
  );
}
