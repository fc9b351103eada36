/*
 * Gathers the gallery's sections into one ordered list, pairing each component with a title and an
 * icon name. The components are referenced here, not rendered, so whoever reads the list decides
 * which of them to mount.
 */
import { Amounts } from './Amounts';
import { Animations } from './Animations';
import { Banners } from './Banners';
import { Buttons } from './Buttons';
import { Choices } from './Choices';
import { Dialogs } from './Dialogs';
import { Fields } from './Fields';
import { FrameStates } from './FrameStates';
import { Headers } from './Headers';
import { Icons } from './Icons';
import { Invoices } from './Invoices';
import { Keypads } from './Keypads';
import { Lists } from './Lists';
import { Printing } from './Printing';
import { Reports } from './Reports';
import { Rows } from './Rows';
import { Surfaces } from './Surfaces';
import { Tables } from './Tables';
import { Theme } from './Theme';

/**
 * `as const` keeps the titles and icons as literal types and the list read-only, so a misspelt
 * icon can be caught where it is passed to a prop that accepts known names. The title need not
 * match the component's name: Theme stands under "Colours and type" and FrameStates under "Frame".
 */
export const SECTIONS = [
  { title: 'Buttons', icon: 'SquarePlus', Specimens: Buttons },
  { title: 'Fields', icon: 'SquarePen', Specimens: Fields },
  { title: 'Choices', icon: 'CircleDot', Specimens: Choices },
  { title: 'Amounts', icon: 'Coins', Specimens: Amounts },
  { title: 'Keypads', icon: 'Calculator', Specimens: Keypads },
  { title: 'Surfaces', icon: 'Square', Specimens: Surfaces },
  { title: 'Lists', icon: 'List', Specimens: Lists },
  { title: 'Rows', icon: 'ListChecks', Specimens: Rows },
  { title: 'Dialogs', icon: 'StickyNote', Specimens: Dialogs },
  { title: 'Banners', icon: 'CircleAlert', Specimens: Banners },
  { title: 'Headers', icon: 'Search', Specimens: Headers },
  { title: 'Tables', icon: 'Armchair', Specimens: Tables },
  { title: 'Printing', icon: 'Printer', Specimens: Printing },
  { title: 'Reports', icon: 'ChartColumn', Specimens: Reports },
  { title: 'Invoices', icon: 'QrCode', Specimens: Invoices },
  { title: 'Colours and type', icon: 'Languages', Specimens: Theme },
  { title: 'Icons', icon: 'LayoutGrid', Specimens: Icons },
  { title: 'Animations', icon: 'Gift', Specimens: Animations },
  { title: 'Frame', icon: 'Monitor', Specimens: FrameStates },
] as const;
