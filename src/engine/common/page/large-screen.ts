import { platform } from '../base/platform'

/** Smallest width of a screen that has room for rulers and for pages at their real size, in layout pixels. */
const largeScreen = 768

/** Whether an area of this width belongs to a large screen. Phones never count as large, even when they are turned. */
export function isOnLargeScreen({ elements }: { elements: { main: HTMLElement } }, width: number): boolean {
  const { screen } = elements.main.ownerDocument.defaultView ?? {}
  const isPhone = platform.screen.isTouch && screen && Math.min(screen.width, screen.height) < largeScreen
  return !isPhone && width >= largeScreen
}
