/** Lengths are in layout pixels, times in milliseconds. Colours are greys written as "#rrggbb", so that they can fade. */
export interface ScrollBarSettings {
  readonly direction: 'vertical' | 'horizontal'
  /** What is seen of the content; -1 when that is as long as the bar. */
  readonly screenWidth: number
  readonly screenHeight: number
  readonly contentWidth: number
  readonly contentHeight: number
  /** How far an arrow scrolls. */
  readonly verticalStep: number
  readonly horizontalStep: number

  readonly showArrows: boolean
  /** With a narrow grip, and arrows as large as the thumb is thick. */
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

  /** Between the steps in which the thumb changes its colour. */
  readonly fadeInterval: number
  /** A pressed arrow scrolls again after the first time, then after each further interval. */
  readonly repeatDelay: number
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
