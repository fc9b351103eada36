import { type SVGProps, useId } from 'react';
import { useColorScheme } from '../theme';

type DrawingProps = SVGProps<SVGSVGElement>;

/** Top, right, bottom, left. */
const ARM_COLORS = {
  light: ['#00386E', '#0E599D', '#347EC4', '#64A4E0'],
  dark: ['#256BB1', '#3E89D7', '#67AAED', '#95CAFC'],
  paper: Array<string>(4).fill('#0F0F14'),
};
const ARMS = [0, 1, 2, 3];

function Triangle({ arm, grownBy, paint }: { arm: number; grownBy: number; paint: string }) {
  return (
    <path
      d="M14 14H106L60 60Z"
      transform={`rotate(${arm * 90} 60 60)`}
      fill={paint}
      stroke={paint}
      strokeWidth={2 * grownBy}
      strokeLinejoin="round"
    />
  );
}

/** Each arm is cut back by a wider copy of every later one, which leaves the gaps between them. */
const ARM_MASKS = ARMS.map((shown) =>
  ARMS.map((arm) => (
    <g key={arm}>
      <Triangle arm={arm} grownBy={19} paint="black" />
      <Triangle arm={arm} grownBy={10} paint={arm === shown ? 'white' : 'black'} />
    </g>
  )),
);

function Drawing({ surface, ...drawing }: DrawingProps & { surface: keyof typeof ARM_COLORS }) {
  // Ids of its own: a mask that lies in a hidden screen would blank every other mark that shared it.
  const id = useId();
  return (
    <svg viewBox="0 0 120 120" role="img" aria-label={`Kelvora mark — ${surface} surfaces`} {...drawing}>
      {ARMS.map((arm) => (
        <g key={arm}>
          <mask id={`${id}arm${arm}`}>{ARM_MASKS[arm]}</mask>
          <rect width={120} height={120} fill={ARM_COLORS[surface][arm]} mask={`url(#${id}arm${arm})`} />
        </g>
      ))}
    </svg>
  );
}

export const LogoMarkLight = (drawing: DrawingProps) => <Drawing surface="light" {...drawing} />;
export const LogoMarkDark = (drawing: DrawingProps) => <Drawing surface="dark" {...drawing} />;
/** In one colour, as a receipt printer has it. */
export const ReceiptPreviewMark = (drawing: DrawingProps) => <Drawing surface="paper" {...drawing} />;

/** The product mark for the colour scheme in use. */
export const LogoMark = (drawing: DrawingProps) => <Drawing surface={useColorScheme()} {...drawing} />;
