/** All that a slide show needs. It is fetched when the first one starts. */
export async function loadShow() {
  const [{ SlideShowPlayer }, { previewTransition }] = await Promise.all([
    import('./slide-show-player'),
    import('./transitions/transition-preview'),
    // It says itself that it plays animations.
    import('../animation/animation-player'),
  ])
  return { SlideShowPlayer, previewTransition }
}
