/**
 * Settings of a scroll bar. Lengths are in layout pixels, times in ms. Colours are greys written as "#rrggbb", so that
 * they can fade.
 */
export interface ScrollBarSettings {
  readonly direction: 'vertical' | 'horizontal'
  /** Width of the visible content, or -1 if it equals the length of the bar. */
  readonly screenWidth: number
  /** Height of the visible content, or -1 if it equals the length of the bar. */
  readonly screenHeight: number
  readonly contentWidth: number
  readonly contentHeight: number
  /** Distance that an arrow scrolls a vertical bar. */
  readonly verticalStep: number
  /** Distance that an arrow scrolls a horizontal bar. */
  readonly horizontalStep: number

  readonly showArrows: boolean
  /** Whether the grip is narrow and the arrows are as large as the bar is thick. */
  readonly isSlim: boolean
  readonly arrowSize: number
  readonly minThumbLength: number
  readonly maxThumbLength: number

  readonly trackColor: string
  readonly thumbColor: string
  readonly thumbHoverColor: string
  readonly thumbPressedColor: string
  readonly gripColor: string
  readonly gripHoverColor: string
  readonly strokeColor: string
  readonly strokeHoverColor: string
  readonly arrowColor: string
  readonly arrowHoverColor: string

  /** Time between two steps of a fading thumb. */
  readonly fadeInterval: number
  /** Time after which a pressed arrow scrolls for the second time. */
  readonly repeatDelay: number
  /** Time between further scrolls of a pressed arrow. */
  readonly repeatInterval: number
}

export const defaultScrollBarSettings: ScrollBarSettings = {
  direction: 'vertical',
  screenWidth: -1,
  screenHeight: -1,
  contentWidth: 0,
  contentHeight: 0,
  verticalStep: 10,
  horizontalStep: 10,

  showArrows: true,
  isSlim: false,
  arrowSize: 13,
  minThumbLength: 34,
  maxThumbLength: 99_999,

  trackColor: '#f4f4f4',
  thumbColor: '#f1f1f1',
  thumbHoverColor: '#cfcfcf',
  thumbPressedColor: '#adadad',
  gripColor: '#cfcfcf',
  gripHoverColor: '#f1f1f1',
  strokeColor: '#cfcfcf',
  strokeHoverColor: '#cfcfcf',
  arrowColor: '#adadad',
  arrowHoverColor: '#f1f1f1',

  fadeInterval: 20,
  repeatDelay: 300,
  repeatInterval: 50,
}
