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
