export { CENTRE, type Drawing, type Figure, type Layer, type LottieDocument, lottieOf } from './document';
export { type Key, keys, sampled } from './motion';
export { around, ellipse, type Outline, type Point, path, polygon } from './outlines';
