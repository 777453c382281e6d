import { platform } from '../base/platform'

/** Screens from this width on have room for rulers and for pages in their real size; in layout pixels. */
const largeScreen = 768

/** Whether a place of this width belongs to a large screen. A phone does not become one by being turned. */
export function isOnLargeScreen({ elements }: { elements: { main: HTMLElement } }, width: number): boolean {
  const { screen } = elements.main.ownerDocument.defaultView ?? {}
  const isPhone = platform.screen.isTouch && screen && Math.min(screen.width, screen.height) < largeScreen
  return !isPhone && width >= largeScreen
}
