import type { IconElements } from './ArrayIcon';

/** A receipt with a money sign. */
export const TRANSACTIONS_ICON: IconElements = [
  ['path', { d: 'M4 5a3 3 0 0 1 3-3h10a3 3 0 0 1 3 3v17l-4-2-4 2-4-2-4 2z' }],
  [
    'path',
    { d: 'M14.5 7.5h-3.25a1.75 1.75 0 0 0 0 3.5h1.5a1.75 1.75 0 0 1 0 3.5H9.5M12 6v1.5m0 7V16', strokeWidth: 2 },
  ],
];

/** A bar chart in a rounded square. */
export const REPORTS_ICON: IconElements = [
  ['rect', { x: 2.5, y: 2.5, width: 19, height: 19, rx: 5 }],
  ['path', { d: 'M7.75 16.5V13M12 16.5v-9m4.25 9v-6' }],
];

/** A cash register. */
export const TILL_ICON: IconElements = [
  ['rect', { x: 10, y: 2, width: 9, height: 4.5, rx: 1.25 }],
  ['path', { d: 'M14.5 6.5V10M2.5 17l1.7-5.6A2 2 0 0 1 6.1 10h11.8a2 2 0 0 1 1.9 1.4l1.7 5.6' }],
  ['path', { d: 'M2.5 17h19v3a2 2 0 0 1-2 2h-15a2 2 0 0 1-2-2zM8 13.5h.01M12 13.5h.01M16 13.5h.01' }],
];
