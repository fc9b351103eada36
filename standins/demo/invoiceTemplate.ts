/*
 * Builds the JSON of an invoice layout: a list of elements with fixed places on the page, plus the
 * shop's details. Words in braces such as `{invoiceNo}` stay in the text as placeholders. The logo
 * is computed as raw dots, encoded as PNG and embedded as a data URL, so the layout needs no image
 * file.
 */
import { encode } from 'fast-png';
import type { JsonObject } from '../http';

const GREEN = '#3f6212';
const MUTED = '#52525b';

/** A slice of lime on a clear ground. Worked out dot by dot, since every test's restaurant gets it. */
function limeSlice(side = 96): string {
  // Four bytes a dot: red, green, blue and opacity.
  const data = new Uint8Array(side * side * 4);
  for (let dot = 0; dot < side * side; dot++) {
    // Measured from the middle of the slice to the middle of the dot. The half keeps it symmetric:
    // with 96 dots a side, both run from -47.5 to 47.5.
    const [x, y] = [(dot % side) + 0.5 - side / 2, Math.floor(dot / side) + 0.5 - side / 2];
    // 1 at the edge of the slice, more in the corners.
    const radius = Math.hypot(x, y) / (side / 2);
    // The sine is zero at eight angles, 45 degrees apart, which gives the spokes between the
    // segments. Multiplying by the radius keeps a spoke about equally wide from the middle to the
    // rim.
    const isPith = radius > 0.8 || Math.abs(Math.sin(4 * Math.atan2(y, x))) * radius < 0.14;
    // The peel has to be tested first, since anything beyond 0.9 counts as pith too.
    const color = radius > 0.9 ? [101, 163, 13] : isPith ? [247, 254, 231] : [190, 242, 100];
    // The opacity fades over the outermost dot: half a dot inside the edge it is about 127.
    // Without the limits, values below 0 or above 255 would wrap round in the byte array.
    data.set([...color, 255 * Math.min(1, Math.max(0, ((1 - radius) * side) / 2))], dot * 4);
  }
  return `data:image/png;base64,${Buffer.from(encode({ width: side, height: side, data })).toString('base64')}`;
}

/** An A4 invoice as the dashboard's designer stores it, in Malay. */
export function designedInvoice(shopName: string): JsonObject {
  // `style` is spread last, so it replaces the defaults one by one.
  const text = (x: number, y: number, width: number, words: string, style: JsonObject = {}) => ({
    ...{ type: 'text', x, y, width, text: words, fontSize: 9.5, color: MUTED, align: 'left', bold: false },
    ...style,
  });
  // The wide boxes run from x 40 to 555, which leaves an equal margin on an A4 page 595 points
  // wide.
  const elements: JsonObject[] = [
    { type: 'box', x: 40, y: 40, width: 515, height: 92, fill: GREEN, stroke: '', strokeWidth: 0, radius: 12 },
    { type: 'image', x: 56, y: 56, width: 60, height: 60, src: limeSlice() },
    text(130, 58, 260, '{shopName}', { fontSize: 20, color: '#fff', bold: true }),
    text(130, 88, 260, '{shopAddress}\nNo. Daftar: {shopRegNo}\nTel: {shopPhone}', { color: '#ecfccb' }),
    text(390, 72, 149, 'INVOIS', { fontSize: 22, color: '#fff', align: 'right', bold: true }),
    { type: 'box', x: 40, y: 144, width: 515, height: 48, fill: '', stroke: '#a3e635', strokeWidth: 1, radius: 8 },
    text(56, 156, 240, 'No. Invois: {invoiceNo}\nTarikh: {date} {time}'),
    text(299, 156, 240, 'Cawangan: {outlet}\n{table}', { align: 'right' }),
    {
      ...{
        type: 'items',
        x: 40,
        y: 208,
        width: 515,
        height: 140,
        fontSize: 9.5,
        showUnitPrice: true,
        showDetails: true,
      },
      ...{ headerFill: '#ecfccb', headerColor: GREEN },
      labels: { qty: 'Kuantiti', item: 'Item', unitPrice: 'Harga Seunit', amount: 'Jumlah' },
    },
    {
      ...{ type: 'payments', x: 40, y: 364, width: 240, height: 70, fontSize: 9.5, color: MUTED },
      labels: { title: 'Pembayaran', change: 'Baki' },
    },
    {
      ...{
        type: 'totals',
        x: 315,
        y: 364,
        width: 240,
        height: 100,
        fontSize: 10,
        color: GREEN,
        highlightFill: '#ecfccb',
      },
      labels: { subtotal: 'Subjumlah', billDiscount: 'Diskaun Bil', rounding: 'Pembundaran', grandTotal: 'Jumlah' },
    },
    { type: 'line', x: 40, y: 484, width: 515, thickness: 1, color: '#a3e635' },
    text(40, 496, 515, 'Terima kasih, jumpa lagi!', { fontSize: 10, color: GREEN, align: 'center' }),
  ];
  // Ids follow the order of the list, `el-1` to `el-13`, so an element put in between renumbers
  // those after it.
  return {
    version: 1,
    language: 'ms',
    shop: { name: shopName, address: 'Aras 1, Stesen Sentral, Kuala Lumpur', registrationNo: '202401000142' },
    elements: elements.map((element, index) => ({ id: `el-${index + 1}`, ...element })),
  };
}
