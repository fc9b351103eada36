/*
 * Turns each drawing into a finished Lottie document once, when the module loads, so its users
 * share the same objects. Light and dark variants have the same shapes and timing and differ only
 * in the ink passed in. The tests go over all values exported here and read their frames, so an
 * export that is no such document would fail them.
 */
import { DARK_COLORS } from '../theme/colors';
import { brokenLink, emptyBasket } from './drawings/emptiness';
import { done, failed, question } from './drawings/outcomes';
import { cartBump, groceries, shoppingBag } from './drawings/shopping';
import { BLACK, INDIGO, WHITE } from './drawings/style';
import { cube, loading, printing } from './drawings/waiting';
import { lottieOf } from './lottie';

export type { LottieDocument } from './lottie';

const CHARCOAL = '#333333';

/**
 * The ink colours only the tick; the green disc is the same in both.
 */
export const PRINT_DONE_LOTTIE = lottieOf(done(INDIGO));
export const PROGRESS_DONE_LOTTIE = lottieOf(done(WHITE));
/**
 * These three take no ink, as they bring their own discs to stand on.
 */
export const FAILED_LOTTIE = lottieOf(failed());
export const EMPTY_BASKET_LOTTIE = lottieOf(emptyBasket());
export const NO_TABLES_LOTTIE = lottieOf(brokenLink());

export const LOADING_LOTTIE_LIGHT = lottieOf(loading(CHARCOAL));
export const LOADING_LOTTIE_DARK = lottieOf(loading('#FFB887'));
/**
 * Only the bubble's outline changes; its white fill and indigo mark stay.
 */
export const CONFIRM_LOTTIE_LIGHT = lottieOf(question(CHARCOAL));
export const CONFIRM_LOTTIE_DARK = lottieOf(question(INDIGO));
export const CART_BUMP_LOTTIE_LIGHT = lottieOf(cartBump(BLACK));
export const CART_BUMP_LOTTIE_DARK = lottieOf(cartBump(WHITE));
export const CUBE_LOADING_LOTTIE_LIGHT = lottieOf(cube(BLACK));
export const CUBE_LOADING_LOTTIE_DARK = lottieOf(cube(WHITE));
export const ITEM_PLACEHOLDER_LOTTIE_LIGHT = lottieOf(groceries(INDIGO));
export const ITEM_PLACEHOLDER_LOTTIE_DARK = lottieOf(groceries(DARK_COLORS.secondaryBlue));
export const PRINTING_LOTTIE_LIGHT = lottieOf(printing('#070606'));
export const PRINTING_LOTTIE_DARK = lottieOf(printing(WHITE));
export const SHOPPING_BAG_LOTTIE_LIGHT = lottieOf(shoppingBag(CHARCOAL));
export const SHOPPING_BAG_LOTTIE_DARK = lottieOf(shoppingBag(WHITE));
