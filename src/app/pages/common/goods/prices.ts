import { extensionPuzzleOutline, infiniteOutline, playCircleOutline, stopwatchOutline } from 'ionicons/icons';

/** The four prices of a service, in the order in which screens show them. */
export const PRICE_FIELDS = ['pricePlay', 'priceOne', 'priceTime', 'priceFixed'] as const;

export type PriceField = (typeof PRICE_FIELDS)[number];

export const PRICE_ICONS: Record<PriceField, string> = {
  pricePlay: playCircleOutline,
  priceOne: extensionPuzzleOutline,
  priceTime: stopwatchOutline,
  priceFixed: infiniteOutline,
};
