/*
 * Holds the demo menu as data: categories of items, each with a price in sen, a picture and the
 * traits that say how it is sold. The pictures are composed by nested calls while the module
 * loads, so the colours and shared toppings have to be defined above `MENU`. Categories carry
 * traits for all their items, and an item names only what differs. Modifier groups and stations
 * are referred to by their keys in `MODIFIERS` and `STATIONS`, so the type check catches a
 * misspelt one.
 */
import type { Color } from './pictures/canvas';
import {
  bag,
  beer,
  bottle,
  bowl,
  burger,
  cake,
  cup,
  type Dish,
  glass,
  jar,
  leafPlate,
  noodleBowl,
  pizza,
  plate,
  wine,
} from './pictures/dishes';
import {
  berries,
  boiledEggs,
  chunks,
  dip,
  dumplings,
  flatbread,
  friedEgg,
  grilled,
  leaves,
  noodles,
  prawns,
  rice,
  rings,
  rolls,
  rounds,
  sauce,
  scoops,
  skewers,
  slices,
  sprinkles,
  sticks,
  toast,
  topped,
  wings,
} from './pictures/foods';

/** The kitchen printer numbers. */
export const STATIONS = { Kitchen: 1, Bar: 2 };

/** Name and surcharge of every modifier, in the groups in which they are offered. */
export const MODIFIERS = {
  heat: { 'Less Spicy': 0, 'Extra Spicy': 0 },
  extras: { 'Add Fried Egg': 200, 'Extra Sambal': 100, 'Large Portion': 400 },
  burger: { 'Extra Cheese': 300, 'No Onion': 0, 'Sweet Potato Fries': 350 },
  steak: { 'Medium Rare': 0, Medium: 0, 'Well Done': 0 },
  pizza: { 'Extra Mozzarella': 500, 'Chilli Flakes': 0 },
  dessert: { 'Add Ice Cream': 400 },
  coffee: { Iced: 150, 'Oat Milk': 300, 'Extra Shot': 300, 'Less Sweet': 0 },
  cold: { 'No Ice': 0, 'Less Sugar': 0, Large: 250 },
};

/** The others have none, as on many a real menu. */
export const CHINESE_MODIFIER_NAMES: Record<string, string> = {
  'Less Spicy': '少辣',
  'Extra Spicy': '加辣',
  'Add Fried Egg': '加煎蛋',
  'Large Portion': '加大份',
  'Extra Cheese': '加芝士',
  'No Onion': '不要洋葱',
  Iced: '加冰',
  'No Ice': '去冰',
  'Less Sugar': '少糖',
};

/**
 * Follows the keys of `MODIFIERS`: a group added there can be used in traits at once, and one that
 * is renamed fails to compile wherever the old name is left.
 */
type ModifierGroup = keyof typeof MODIFIERS;

/**
 * A price cut at set hours on set days. One rule object is shared by several items, so changing a
 * field at run time would change it for all of them.
 */
export interface PriceRule {
  label: string;
  /**
   * Times are text in 24-hour form with two digits for the hour, so two of them can be compared as
   * strings.
   */
  start: string;
  /**
   * May be earlier than `start`, which means the rule runs past midnight: `SUPPER` goes from 22:00
   * to 01:00. A plain test for a time between the two would never match it.
   */
  end: string;
  /**
   * Three-letter English names, spelt as in `EVERY_DAY`. The type is only `string`, so a misspelt
   * day would compile.
   */
  days: string[];
  /**
   * A whole figure, not a fraction: 20 takes an item of 890 down to 712. Promotional codes write
   * the same as 0.2.
   */
  percentOff: number;
}

/**
 * What sets an item apart from an ordinary one; whatever is left out does not apply. The flags are
 * typed `true`, so `false` cannot be written: an item that has to drop a trait of its category
 * sets it to `undefined`, as the two bottles under Beer & Wine do with `rule`.
 */
export interface Traits {
  /**
   * An item's own list stands in place of the category's and is not added to it. Iced Palm Sugar
   * Latte therefore repeats `cold` beside `coffee`, and Steamed Rice gives an empty list to have
   * none.
   */
  modifiers?: ModifierGroup[];
  /**
   * One at most, so rules never add up on an item. An item's own rule takes the place of its
   * category's.
   */
  rule?: PriceRule;
  /** Counted, with this many in each outlet. */
  stock?: number;
  /** Counted, but no outlet has a count of it. */
  neverStocked?: true;
  /**
   * Set by hand and separate from the count: Durian Crêpe is sold out without being counted, while
   * Pandan Layer Cake is counted and has a `stock` of 0.
   */
  soldOut?: true;
  /** The price is keyed in at the till. */
  openPrice?: true;
  /** Sold by weight. */
  openQuantity?: true;
  /** A member can leave what is left of it for the next visit. */
  depositable?: true;
  /** Goods off the shelf: with a barcode, without service charge or discounts. */
  retail?: true;
}

/**
 * The order is fixed, and only the traits may be left out. The price is in sen, 1290 for RM12.90.
 * It is 0 where `openPrice` has it keyed in, as for Catch of the Day, and it is for a kilogram
 * where `openQuantity` is set: 12800 for Tiger Prawns is RM128 a kilogram.
 */
export type MenuItem = [name: string, description: string, price: number, dish: Dish, traits?: Traits];

/**
 * A group of items that share a colour, a station, a preparation time and, where given, traits.
 */
export interface MenuCategory {
  name: string;
  color: Color;
  /**
   * A key of `STATIONS`, not the printer number itself. Left out for Pantry, whose goods come off
   * the shelf and need no preparing.
   */
  station?: keyof typeof STATIONS;
  /**
   * One figure for the whole category, so a steak and a burger both count 16 minutes. Pantry has
   * 0.
   */
  prepMinutes: number;
  /** For all its items; an item's own traits hold over these. */
  traits?: Traits;
  /**
   * Kept in the order written here. Names should stay unique over the whole menu, not just within
   * a category, wherever an id is made from the name alone, as for the kept bottles of the
   * members.
   */
  items: MenuItem[];
}

/**
 * Monday to Friday, used by `LUNCH` and as the first part of `EVERY_DAY`.
 */
const WEEKDAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri'];
/**
 * Built from `WEEKDAYS`, so the spelling of a day is kept in one place.
 */
const EVERY_DAY = [...WEEKDAYS, 'Sat', 'Sun'];
/**
 * The four rules cover separate hours, so at any time no more than one of them can be running.
 */
const EARLY_BIRD = { label: 'Early Bird', start: '07:00', end: '09:30', days: EVERY_DAY, percentOff: 20 };
/**
 * 15% off does not always give whole sen: 1690 comes to 1436.5, so whatever applies a rule has to
 * round.
 */
const LUNCH = { label: 'Weekday Lunch', start: '11:30', end: '14:30', days: WEEKDAYS, percentOff: 15 };
/**
 * Set on the whole of Beer & Wine, where a lager of 2200 comes to 1540. The bottles there opt out
 * of it.
 */
const HAPPY_HOUR = { label: 'Happy Hour', start: '16:00', end: '19:00', days: EVERY_DAY, percentOff: 30 };
/**
 * The end lies on the day after the start. The hour after midnight on Friday's supper is already
 * Saturday by the calendar, and that on Saturday's is Sunday, which `days` does not list.
 */
const SUPPER = { label: 'Supper', start: '22:00', end: '01:00', days: ['Fri', 'Sat'], percentOff: 25 };

/**
 * Names and colours are matched by position, so a new one has to go in at the same place on both
 * sides. Names in capitals are colours and those in small letters further down are foods: `TOMATO`
 * colours a sauce, while `tomato` is slices on the plate.
 */
const [SAMBAL, CURRY, SOY, PEANUT, TOMATO] = ['#b92d1b', '#dd8a26', '#54301a', '#a8632a', '#d5432a'];
/**
 * Shared so that the same ingredient looks alike in every dish: `ROAST` colours the Honey Wings,
 * the chicken of Nasi Lemak Ayam and the pieces on Satay Pizza.
 */
const [FRIED, ROAST, BEEF, EGG_NOODLE] = ['#dfa04a', '#b8642a', '#6f3a22', '#f0c75e'];
/**
 * Used for more than the name says: `CREAM` is also the sesame on the wings, the parmesan on the
 * pasta and the base of a pizza.
 */
const [CREAM, COCOA, PANDAN, MANGO, BERRY] = ['#fbf0d6', '#55301f', '#86b94e', '#f9b42a', '#e4607a'];
/**
 * `LIME` is the third colour given to some of the glasses; the slices beside a dish are `lime`,
 * with colours of their own.
 */
const [COFFEE, FOAM, LIME] = ['#b5763c', '#fbf1de', '#74b534'];

/**
 * From here on come the foods that several dishes share. Each is made once and the same value is
 * passed to every dish that uses it, so a change of colour here shows in all of them.
 */
const cucumber = rounds('#3f8a3a', '#d3ebb0');
const tomato = rounds('#d33a26', '#ee6a4d');
const lime = rounds('#5ea32c', '#cfe781');
/**
 * Goes on top of another food, mostly as a later argument of `topped`.
 */
const herbs = sprinkles('#3f9236');
const chilli = sprinkles('#d92b1e');
/**
 * Shared by Truffle Fries and the grill. Mango Salad calls `sticks` itself, with another colour.
 */
const fries = sticks('#f2bd45');
/**
 * Takes the default colour and amount of `leaves`; `garnish` gives both itself.
 */
const greens = leaves();
const garnish = leaves('#3f9236', 0.2);
/**
 * Fixes the amount at 0.3, so a dish names only the colour. Dishes that need the default or
 * another amount call `chunks` directly, as Green Curry Chicken does with 0.6.
 */
const some = (color: Color) => chunks(color, 0.3);
/**
 * Joins gravy, meat and herbs into a single food, so that Beef Rendang can hand it to `leafPlate`
 * as one argument beside the rice and the cucumber.
 */
const stew = (gravy: Color, meat: Color) => topped(sauce(gravy), chunks(meat), herbs);

// biome-ignore format: a menu reads best with one item a line
export const MENU: MenuCategory[] = [
  {
    name: 'Breakfast', color: '#e9a23b', station: 'Kitchen', prepMinutes: 8,
    items: [
      ['Kaya Toast Set', 'With soft-boiled eggs', 890, plate(toast('#b9a23f'), boiledEggs), { rule: EARLY_BIRD }],
      ['Roti Canai', 'With dhal and curry', 550, plate(flatbread('#efc57d'), dip('#e9b53c'), dip(SAMBAL)), { rule: EARLY_BIRD, modifiers: ['extras'] }],
      ['Big Breakfast', 'Sausages, egg, beans, tomato', 2690, plate(rolls('#a9542c'), friedEgg, dip('#dd6a2c'), tomato)],
      ['Avocado Toast', 'Sourdough, poached egg', 2190, plate(topped(toast('#9cc255'), chilli), friedEgg, tomato)],
      ['Buttermilk Pancakes', 'Berries, maple syrup', 1890, plate(topped(flatbread('#e4a851'), sauce('#bf7420'), berries('#3f4a8f'), berries('#d6283c'))), { modifiers: ['dessert'] }],
      ['Chicken Congee', 'Ginger, fried shallots', 1190, bowl('#f5eedc', topped(some('#e6c596'), herbs, sprinkles(PEANUT)))],
      ['Granola Bowl', 'Yoghurt, banana, berries', 1690, bowl('#fdf8ee', topped(rice('#cf9648'), berries('#3f4a8f')), rounds('#efd98c', '#faefc0'), chunks('#e0404a'))],
      ['Shakshuka', 'Baked egg in spiced tomato', 2090, bowl(TOMATO, topped(friedEgg, herbs), toast('#f4d98f'))],
    ],
  },
  {
    name: 'Small Plates', color: '#5fa777', station: 'Kitchen', prepMinutes: 8,
    items: [
      ['Chicken Satay', 'Six sticks, peanut sauce', 1590, plate(skewers('#d08a35'), dip(PEANUT), cucumber)],
      ['Beef Satay', 'Six sticks, peanut sauce', 1890, plate(skewers('#8a4a26'), dip(PEANUT), cucumber)],
      ['Spring Rolls', 'Sweet chilli dip', 1090, plate(rolls(FRIED), dip(TOMATO), greens)],
      ['Prawn Dumplings', 'Steamed to order', 1490, noodleBowl('#dcb777', dumplings('#fbeee0'))],
      ['Honey Wings', 'Sesame, lime', 1790, plate(topped(wings(ROAST), sprinkles(CREAM))), { rule: SUPPER, modifiers: ['heat'] }],
      ['Salted Egg Calamari', 'Curry leaves, chilli', 2190, plate(topped(rings('#efb84a'), herbs, chilli))],
      ['Truffle Fries', 'Parmesan, aioli', 1490, plate(topped(fries, herbs), dip(CREAM)), { rule: SUPPER }],
      ['Mango Salad', 'Green mango, peanuts', 1390, plate(topped(greens, sticks(MANGO), chilli)), { modifiers: ['heat'] }],
      ['Caesar Salad', 'Romaine, egg, croutons', 1890, plate(topped(leaves('#7cb84a', 2), some('#e2b46a'), boiledEggs))],
      ['Mushroom Soup', 'With garlic toast', 1290, bowl('#d9c3a0', topped(some('#8d6a4a'), herbs))],
    ],
  },
  {
    name: 'Rice', color: '#3f9a94', station: 'Kitchen', prepMinutes: 10, traits: { modifiers: ['heat', 'extras'] },
    items: [
      ['Nasi Lemak', 'Coconut rice, sambal, egg', 1290, leafPlate(rice(), sauce(SAMBAL), boiledEggs, cucumber)],
      ['Nasi Lemak Ayam', 'With spiced fried chicken', 1990, leafPlate(rice(), wings(ROAST), sauce(SAMBAL), cucumber), { rule: LUNCH }],
      ['Beef Rendang', 'Slow-cooked, with rice', 2690, leafPlate(stew('#7c3d1b', BEEF), rice(), cucumber)],
      ['Hainanese Chicken Rice', 'Poached, ginger and chilli', 1690, plate(slices('#e9bf6c', '#f8ead2'), rice('#f3e2b0'), dip(TOMATO), cucumber), { rule: LUNCH }],
      ['Roast Duck Rice', 'Plum sauce', 2490, plate(slices('#8f3f1c', '#d9a683'), rice(), dip(SOY), greens), { stock: 12 }],
      ['Kampung Fried Rice', 'Anchovies, water spinach', 1490, plate(topped(rice('#cf9a55'), herbs, chilli, friedEgg))],
      ['Pineapple Fried Rice', 'Prawns, cashews', 1990, plate(topped(rice('#f0c653'), prawns, herbs))],
      ['Green Curry Chicken', 'Thai basil, with rice', 2190, bowl('#b7c76a', topped(chunks('#ecd7ab', 0.6), garnish, chilli), rice())],
      ['Butter Prawns', 'Egg floss, with rice', 3290, plate(topped(noodles(EGG_NOODLE, 1.6), prawns), rice(), greens)],
      ['Nasi Kerabu', 'Blue rice, herbs, salted egg', 1890, leafPlate(rice('#7f9fdc'), greens, boiledEggs, sauce(SAMBAL))],
      ['Tofu Sambal Bowl', 'Vegan, with tempeh', 1590, bowl('#f1e8d2', rice(), chunks('#eab964'), sauce(SAMBAL), greens)],
      ['Steamed Rice', 'One bowl', 250, noodleBowl('#ece3cc', rice()), { modifiers: [] }],
    ],
  },
  {
    name: 'Noodles', color: '#d9614c', station: 'Kitchen', prepMinutes: 10, traits: { modifiers: ['heat', 'extras'] },
    items: [
      ['Curry Laksa', 'Coconut broth, prawns, tofu', 1890, noodleBowl(CURRY, topped(noodles(EGG_NOODLE), prawns), boiledEggs, chunks('#eab964'), garnish), { rule: LUNCH }],
      ['Asam Laksa', 'Tamarind, mackerel, mint', 1590, noodleBowl('#a5532a', topped(noodles('#f8efdc', 3.4), chilli), cucumber, garnish)],
      ['Char Kway Teow', 'Wok-fried, prawns, chives', 1690, leafPlate(topped(noodles('#b9793c', 5), prawns, herbs))],
      ['Mee Goreng', 'Tofu, potato, lime', 1390, plate(topped(noodles('#dc7c30'), some('#f0cb7c'), herbs), lime)],
      ['Hokkien Mee', 'Dark soy, cabbage', 1690, plate(topped(noodles('#6b3d1f', 3.6), garnish, prawns))],
      ['Wonton Noodles', 'Barbecued chicken, wontons', 1490, noodleBowl('#d9ab62', noodles(EGG_NOODLE, 1.8), slices('#b5322a', '#e8b996'), greens, dumplings('#fbeccb'))],
      ['Prawn Mee', 'Rich prawn broth', 1790, noodleBowl('#cf5526', topped(noodles(EGG_NOODLE), prawns, herbs), boiledEggs)],
      ['Beef Noodle Soup', 'Brisket, radish', 2090, noodleBowl('#9b6230', topped(noodles('#f8efdc', 4), herbs), chunks(BEEF), greens)],
      ['Chilli Pan Mee', 'Dry, with a runny egg', 1490, noodleBowl('#e6d3a8', topped(noodles('#f4e3b8', 4), friedEgg), rice('#8a4a26'), sauce(SAMBAL))],
      ['Tom Yum Noodles', 'Hot and sour seafood', 2090, noodleBowl('#e56f2d', topped(noodles('#fbf4e4', 1.8), prawns, chilli), lime, tomato)],
    ],
  },
  {
    name: 'Grill & Burgers', color: '#a86b4c', station: 'Kitchen', prepMinutes: 16, traits: { modifiers: ['burger'] },
    items: [
      ['Lantern Burger', 'Beef, cheddar, fries', 2890, burger('#5d3019')],
      ['Crispy Chicken Burger', 'Sambal mayo, fries', 2490, burger('#c9852f', '#f5a071')],
      ['Mushroom Burger', 'Portobello, Swiss cheese', 2390, burger('#59463a', '#f8e7a6')],
      ['Ribeye Steak', '250 g, pepper sauce', 7900, plate(grilled('#8a4428'), fries, greens, dip(SOY)), { stock: 8, modifiers: ['steak'] }],
      ['Lamb Chops', 'Mint sauce, potatoes', 5600, plate(wings('#83401f'), chunks('#eec169'), dip('#6fa843')), { stock: 3, modifiers: ['steak'] }],
      ['Grilled Salmon', 'Greens, lime butter', 4200, plate(grilled('#f58d5e'), greens, lime), { modifiers: [] }],
      ['Chicken Chop', 'Black pepper gravy', 2390, plate(grilled('#cf8a3c'), fries, dip(SOY), tomato), { rule: LUNCH }],
      ['Fish & Chips', 'Tartare sauce', 2790, plate(rolls('#e5ab4c'), fries, dip(CREAM), lime)],
      ['Catch of the Day', 'Market price', 0, plate(topped(grilled('#e3cba4'), chilli, herbs), lime, dip(SAMBAL)), { openPrice: true, modifiers: ['heat'] }],
      ['Tiger Prawns', 'Per kilogram', 12800, plate(topped(greens, prawns), lime, dip(TOMATO)), { openQuantity: true, modifiers: ['heat'] }],
      ['Mud Crab', 'Market price, per kilogram', 0, plate(topped(sauce(TOMATO), wings('#e2562b'), herbs), lime), { openPrice: true, openQuantity: true, modifiers: ['heat'] }],
    ],
  },
  {
    name: 'Pizza & Pasta', color: '#7f9c4a', station: 'Kitchen', prepMinutes: 14, traits: { modifiers: ['pizza'] },
    items: [
      ['Margherita', 'Tomato, mozzarella, basil', 2600, pizza(TOMATO, rounds('#d33a26', '#ee6a4d', 0.2), garnish)],
      ['Beef Pepperoni', 'With hot honey', 3200, pizza(TOMATO, rounds('#9c2a1c', '#bf3d28'))],
      ['Satay Pizza', 'Chicken, peanut sauce', 3100, pizza(PEANUT, some(ROAST), herbs, sprinkles('#9c4f8c'))],
      ['Wild Mushroom Pizza', 'Truffle cream', 3400, pizza(CREAM, some('#8d6a4a'), berries('#3a302c'), herbs)],
      ['Spaghetti Bolognese', 'Slow-cooked beef ragù', 2490, plate(topped(noodles(EGG_NOODLE), topped(sauce('#ad3a20'), sprinkles(CREAM), herbs)))],
      ['Carbonara', 'Smoked duck, parmesan', 2590, plate(topped(noodles('#f6dd96'), some('#c96a52'), sprinkles('#3a302c')))],
      ['Prawn Aglio Olio', 'Garlic, chilli', 2890, plate(topped(noodles(EGG_NOODLE), prawns, chilli, herbs))],
      ['Pesto Linguine', 'Cherry tomatoes', 2390, plate(topped(noodles('#a2bb52', 3.4), berries('#dd3b28'), sprinkles(CREAM)))],
    ],
  },
  {
    name: 'Desserts', color: '#d9779f', station: 'Kitchen', prepMinutes: 4, traits: { modifiers: ['dessert'] },
    items: [
      ['Cendol', 'Coconut milk, palm sugar', 890, bowl('#ead9bb', topped(noodles(PANDAN, 3.6), berries('#7c2a26')))],
      ['Mango Sticky Rice', 'Coconut cream', 1490, leafPlate(slices(MANGO, '#fdd061'), rice('#fffaf0'), dip(CREAM))],
      ['Burnt Cheesecake', 'By the slice', 1590, cake('#f8dc9c', '#f8dc9c', '#8f4c1c'), { stock: 10 }],
      ['Chocolate Cake', 'Dark ganache', 1490, cake(COCOA, '#96603f', '#3f2215'), { stock: 12 }],
      ['Pandan Layer Cake', 'Coconut, palm sugar', 1390, cake('#f5e5ad', PANDAN, PANDAN, '#8f4c1c'), { stock: 0 }],
      ['Tiramisu', 'Made with our espresso', 1690, cake('#b07c48', CREAM, '#7a4a2b', COCOA)],
      ['Banana Fritters', 'With vanilla ice cream', 1190, plate(rolls(FRIED), scoops(CREAM))],
      ['Ice Cream Trio', 'Vanilla, chocolate, strawberry', 1200, bowl('#f6ecdc', scoops(CREAM, '#7a4a2b', '#f3a0ae')), { modifiers: [] }],
      ['Durian Crêpe', 'In season only', 1690, leafPlate(dumplings('#f5dc6c')), { soldOut: true }],
    ],
  },
  {
    name: 'Coffee & Tea', color: '#5b8bb5', station: 'Bar', prepMinutes: 3, traits: { modifiers: ['coffee'] },
    items: [
      ['Espresso', 'Double shot', 800, cup('#7c4520')],
      ['Americano', 'House blend', 950, cup('#3f2415'), { rule: EARLY_BIRD }],
      ['Flat White', 'House blend', 1200, cup('#a96a33', FOAM), { rule: EARLY_BIRD }],
      ['Cappuccino', 'Cocoa on top', 1200, cup(COFFEE, FOAM)],
      ['Caffè Latte', 'House blend', 1250, cup('#c9935a', FOAM)],
      ['Mocha', 'With dark chocolate', 1400, cup('#84502e', FOAM)],
      ['Kopi O', 'Black, with sugar', 450, cup('#2f1b12'), { modifiers: [] }],
      ['Teh Tarik', 'Pulled milk tea', 550, cup('#d39a5c')],
      ['Matcha Latte', 'Stone-ground', 1400, cup('#8fb557', FOAM)],
      ['Hot Chocolate', '70% cocoa', 1300, cup('#66391f', FOAM)],
      ['Jasmine Tea', 'By the pot', 900, cup('#dcc25c'), { modifiers: [] }],
    ],
  },
  {
    name: 'Cold Drinks', color: '#45aec4', station: 'Bar', prepMinutes: 3, traits: { modifiers: ['cold'] },
    items: [
      ['Lantern Limeade', 'Lime, mint, soda', 990, glass('#a9d456', '#e3f2b0', LIME)],
      ['Iced Lemon Tea', 'Brewed here', 750, glass('#b85f1e', '#dd953c', '#f4cf2e')],
      ['Orange Juice', 'Freshly pressed', 1200, glass('#f8981d', '#fcb843', '#f58a1c')],
      ['Watermelon Juice', 'No added sugar', 1100, glass('#ea4a55', '#f5808a', LIME)],
      ['Mango Lassi', 'Yoghurt, cardamom', 1290, glass(MANGO, '#fde6a8')],
      ['Sirap Bandung', 'Rose syrup, milk', 650, glass(BERRY, '#fbd0da')],
      ['Iced Palm Sugar Latte', 'Espresso over milk', 1450, glass('#f3e1c2', '#8a5226'), { modifiers: ['cold', 'coffee'] }],
      ['Butterfly Pea Soda', 'Turns purple with lime', 1190, glass('#c86bc4', '#4a56c4', LIME)],
      ['Sparkling Water', '330 ml', 800, bottle('#4f9f78', '#e8e8e8'), { stock: 48, modifiers: [] }],
    ],
  },
  {
    name: 'Beer & Wine', color: '#8a6bb0', station: 'Bar', prepMinutes: 2, traits: { rule: HAPPY_HOUR },
    items: [
      ['Draught Lager', 'Pint', 2200, beer('#f2b22c')],
      ['Pale Ale', 'Pint', 2800, beer('#d47f1f')],
      ['Stout', 'Pint', 2600, beer('#33201a')],
      ['House Red', 'Glass of shiraz', 2800, wine('#86192f')],
      ['House White', 'Glass of sauvignon blanc', 2800, wine('#efdf8e')],
      ['Shiraz, Bottle', '750 ml', 13800, bottle('#3c1f28', '#a3223a'), { stock: 18, depositable: true, rule: undefined }],
      ['Single Malt, Bottle', '12 years, 700 ml', 42000, bottle('#b96a1d', '#2c2420'), { stock: 6, depositable: true, rule: undefined }],
    ],
  },
  {
    name: 'Pantry', color: '#b59a5b', prepMinutes: 0, traits: { retail: true },
    items: [
      ['House Sambal', 'Jar, 200 g', 1800, jar(SAMBAL), { stock: 24 }],
      ['Pandan Kaya', 'Jar, 200 g', 1500, jar('#9aa843'), { stock: 20 }],
      ['Pineapple Tarts', 'Jar of 24', 3200, jar('#e8ae4a'), { stock: 15 }],
      ['House Blend Beans', 'Bag, 250 g', 4500, bag('#8a5a36'), { stock: 16 }],
      ['Laksa Paste', 'Pack for four', 1400, bag('#d9662c'), { stock: 30 }],
      ['Chilli Oil', 'Bottle, 250 ml', 1900, bottle('#c2351c', '#d7ab4a'), { stock: 2 }],
      ['Wild Honey', 'Jar, 300 g', 3800, jar('#d99a1c'), { neverStocked: true }],
    ],
  },
];
