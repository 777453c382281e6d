/** All that a slide show needs. It is fetched when the first one starts. */
export async function loadShow() {
  const [{ SlideShowPlayer }, { previewTransition }] = await Promise.all([
    import('./slide-show-player'),
    import('./transitions/transition-preview'),
  ])
  return { SlideShowPlayer, previewTransition }
}
