import { millimetresPerPixel } from '../../common/base/constants/units'

interface SlideFit {
  /** Of the main view, in device pixels. */
  readonly viewWidth: number
  readonly pixelRatio: number
  /** Of the main view and of what covers its top, in millimetres. */
  readonly viewHeight: number
  readonly topHeight: number
  /** Of the notes when they stand below the slide, in layout pixels; otherwise 0. */
  readonly notesHeight: number
  /** Around the slide, in layout pixels. */
  readonly margin: number
  /** In millimetres; 0 without a slide. */
  readonly slideWidth: number
  readonly slideHeight: number
}

const MIN_ZOOM = 5

/** The greatest zoom, in whole per cent, at which the whole slide is seen. */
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
  /** The two ends of the text selection; equal ones select nothing. In millimetres. */
  readonly text?: { readonly start: TextEnd; readonly end: TextEnd }
  /** A table or something like it is selected. */
  readonly hasTable: boolean
}

interface TextEnd {
  readonly x: number
  readonly y: number
  readonly height: number
}

const TOLERANCE = 0.0001

/** What the context menu opens for. */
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
