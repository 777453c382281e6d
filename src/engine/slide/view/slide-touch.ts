import { millimetresPerPixel } from '../../common/base/constants/units'

interface SlideFit {
  /** Width of the main view, in device pixels. */
  readonly viewWidth: number
  readonly pixelRatio: number
  /** Height of the main view, in mm. */
  readonly viewHeight: number
  /** Height of what covers the top of the main view, in mm. */
  readonly topHeight: number
  /** Height of the notes below the slide, in layout pixels, or 0 if there are none. */
  readonly notesHeight: number
  /** Space around the slide, in layout pixels. */
  readonly margin: number
  /** Width of the slide, in mm, or 0 without a slide. */
  readonly slideWidth: number
  /** Height of the slide, in mm, or 0 without a slide. */
  readonly slideHeight: number
}

const MIN_ZOOM = 5

/** Returns the greatest zoom at which the whole slide is visible, in whole percent, but at least `MIN_ZOOM`. */
export function fitZoom(fit: SlideFit): number {
  const width = fit.viewWidth / fit.pixelRatio
  const height = (fit.viewHeight - fit.topHeight) / millimetresPerPixel - fit.notesHeight
  const zoomFor = (available: number, length: number) =>
    length === 0 ? 100 : (100 * (available - 2 * fit.margin) * millimetresPerPixel) / length
  const zoom = Math.min(zoomFor(width, fit.slideWidth), zoomFor(height, fit.slideHeight))
  return Math.max(MIN_ZOOM, Math.trunc(zoom - 0.5))
}

type SlideMenuKind = 'Slide' | 'Object' | 'SelectedObjects' | 'SelectedText'

interface SlideSelection {
  readonly hasSlide: boolean
  readonly isEditingText: boolean
  readonly selectedObjects: number
  /** Both ends of the text selection, in mm. Equal ends select nothing. */
  readonly text?: { readonly start: TextEnd; readonly end: TextEnd }
  /** Whether a table is selected. */
  readonly hasTable: boolean
}

interface TextEnd {
  readonly x: number
  readonly y: number
  readonly height: number
}

const TOLERANCE = 0.0001

/** Returns the kind of context menu that fits the selection. */
export function getContextMenuKind({
  hasSlide,
  isEditingText,
  selectedObjects,
  text,
  hasTable,
}: SlideSelection): SlideMenuKind {
  if (!hasSlide) return 'Slide'
  if (text && selectsText(text.start, text.end)) return 'SelectedText'
  if (!isEditingText && selectedObjects > 0) return 'SelectedObjects'
  return hasTable ? 'Object' : 'Slide'
}

function selectsText(start: TextEnd, end: TextEnd): boolean {
  const isApart = Math.abs(start.x - end.x) > TOLERANCE || Math.abs(start.y - end.y) > TOLERANCE
  return isApart && start.height > TOLERANCE && end.height > TOLERANCE
}
