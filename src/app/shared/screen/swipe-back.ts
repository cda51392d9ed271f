/** Keeps a drag from the left edge, which on a board is a stroke, from swiping this page away. Answers the way to undo it. */
export function forbidSwipeBack(page: HTMLElement): () => void {
  const outlet = page.closest('ion-router-outlet');
  const swipeHandler = outlet?.swipeHandler;
  if (!swipeHandler) return () => undefined;
  outlet.swipeHandler = undefined;
  return () => (outlet.swipeHandler = swipeHandler);
}
