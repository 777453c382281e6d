/** Loads the code of slide shows. It is fetched when the first show starts. */
export async function loadShow() {
  const [{ SlideShowPlayer }, { previewTransition }] = await Promise.all([
    import('./slide-show-player'),
    import('./transitions/transition-preview'),
    // This module registers itself as the player of animations.
    import('../animation/animation-player'),
  ])
  return { SlideShowPlayer, previewTransition }
}
