/*
 * Reads the system's reduced-motion setting, which keeps animations at rest.
 */
import { useMediaQuery } from '@/resources/theme';

export const usePrefersStillness = () => useMediaQuery('(prefers-reduced-motion: reduce)');
