import { Animations } from './Animations';
import { Banners } from './Banners';
import { Buttons } from './Buttons';
import { Dialogs } from './Dialogs';
import { Fields } from './Fields';
import { FrameStates } from './FrameStates';
import { Headers } from './Headers';
import { Icons } from './Icons';
import { Rows } from './Rows';
import { Tables } from './Tables';
import { Theme } from './Theme';

export const SECTIONS = [
  { title: 'Buttons', icon: 'SquarePlus', Specimens: Buttons },
  { title: 'Fields', icon: 'SquarePen', Specimens: Fields },
  { title: 'Rows', icon: 'ListChecks', Specimens: Rows },
  { title: 'Dialogs', icon: 'StickyNote', Specimens: Dialogs },
  { title: 'Banners', icon: 'CircleAlert', Specimens: Banners },
  { title: 'Headers', icon: 'Search', Specimens: Headers },
  { title: 'Tables', icon: 'Armchair', Specimens: Tables },
  { title: 'Colours and type', icon: 'Languages', Specimens: Theme },
  { title: 'Icons', icon: 'LayoutGrid', Specimens: Icons },
  { title: 'Animations', icon: 'Gift', Specimens: Animations },
  { title: 'Frame', icon: 'Monitor', Specimens: FrameStates },
] as const;
