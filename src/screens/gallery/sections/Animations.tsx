/*
 * Plays the app's animations side by side: the loops in a table of names, sizes and speeds, the
 * one that plays once per press, and the animated icons. A last specimen repeats one placeholder
 * many times, to show how a full menu of them behaves.
 */
import { useState } from 'react';
import {
  AnimatedFileText,
  AnimatedFolderKanban,
  AnimatedMonitorCog,
  AnimatedUserRoundCog,
  AnimationView,
} from '@/components/animation';
import { Button } from '@/components/buttons';
import * as lottie from '@/resources/animations';
import styles from '../gallery.module.css';
import { Specimen } from '../Specimen';

/**
 * Widths and heights are equal for the loops and the cart, so one number in the table is enough.
 */
const square = (size: number) => ({ width: size, height: size });

/** At the sizes and speeds that the screens use. */
const LOOPS = [
  ['LOADING', 80, 1, lottie.LOADING_LOTTIE_LIGHT, lottie.LOADING_LOTTIE_DARK],
  ['CUBE_LOADING', 100, 1, lottie.CUBE_LOADING_LOTTIE_LIGHT, lottie.CUBE_LOADING_LOTTIE_DARK],
  ['PRINTING', 100, 0.6, lottie.PRINTING_LOTTIE_LIGHT, lottie.PRINTING_LOTTIE_DARK],
  ['CONFIRM', 100, 1, lottie.CONFIRM_LOTTIE_LIGHT, lottie.CONFIRM_LOTTIE_DARK],
  ['PRINT_DONE', 100, 0.6, lottie.PRINT_DONE_LOTTIE],
  ['PROGRESS_DONE', 100, 0.5, lottie.PROGRESS_DONE_LOTTIE],
  ['FAILED', 75, 1, lottie.FAILED_LOTTIE],
  ['EMPTY_BASKET', 100, 0.4, lottie.EMPTY_BASKET_LOTTIE],
  ['NO_TABLES', 100, 0.5, lottie.NO_TABLES_LOTTIE],
  ['SHOPPING_BAG', 60, 0.5, lottie.SHOPPING_BAG_LOTTIE_LIGHT, lottie.SHOPPING_BAG_LOTTIE_DARK],
] as const;

/**
 * The property names serve as captions and keys, so renaming one changes the text under its icon.
 */
const ICONS = { AnimatedFileText, AnimatedFolderKanban, AnimatedMonitorCog, AnimatedUserRoundCog };
/**
 * Just numbers to serve as keys: each of the 120 cards plays the same animation in a player of its
 * own.
 */
const CARDS = Array.from({ length: 120 }, (_, card) => card);

/**
 * This animation does not loop, so it needs a way to be played again. The count is the player's
 * key: each press raises it, React mounts a new player, and `autoPlay` starts that one from the
 * beginning.
 */
function CartBump() {
  const [bumps, setBumps] = useState(0);
  return (
    <div className={styles.exhibit}>
      <AnimationView
        key={bumps}
        source={lottie.CART_BUMP_LOTTIE_LIGHT}
        darkSource={lottie.CART_BUMP_LOTTIE_DARK}
        style={square(110)}
        speed={0.7}
        autoPlay
      />
      <Button variant="plain" onClick={() => setBumps(bumps + 1)}>
        CART_BUMP
      </Button>
    </div>
  );
}

/**
 * Rows of the table that end after the fourth entry have a single source, so their `darkSource` is
 * undefined.
 */
export function Animations() {
  return (
    <>
      <Specimen title="AnimationView" layout="grid">
        {LOOPS.map(([name, size, speed, source, darkSource]) => (
          <div key={name} className={styles.exhibit}>
            <AnimationView source={source} darkSource={darkSource} style={square(size)} speed={speed} autoPlay loop />
            <span className={styles.note}>{name}</span>
          </div>
        ))}
        <CartBump />
      </Specimen>
      <Specimen title="Animated icons" layout="grid">
        {Object.entries(ICONS).map(([name, Icon]) => (
          <div key={name} className={styles.exhibit}>
            <Icon color="var(--primary-font)" opacity={0.7} />
            <span className={styles.note}>{name}</span>
          </div>
        ))}
      </Specimen>
      <Specimen title="A long menu without photos">
        {CARDS.map((card) => (
          <div key={card} className={styles.pictureless}>
            <AnimationView
              source={lottie.ITEM_PLACEHOLDER_LOTTIE_LIGHT}
              darkSource={lottie.ITEM_PLACEHOLDER_LOTTIE_DARK}
              style={{ width: 120, height: 90 }}
              speed={0.6}
              autoPlay
              loop
            />
          </div>
        ))}
      </Specimen>
    </>
  );
}
