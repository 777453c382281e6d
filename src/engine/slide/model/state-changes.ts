import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import { getSelectedText } from '../../word/blocks/text-queries'
import type { CPresentation } from './presentation'

/** The current page and the selection at one moment. */
export interface ShownState {
  /** Index of the current page, or -1 if none is shown. */
  readonly currentIndex: number
  readonly selectedIndexes: readonly number[]
  /** Selected text, "" if there is only a cursor, undefined if there is none. */
  readonly selectedText: string | undefined
}

/** A change of the selection that a screen reader can announce. Slides are given by the numbers that users see. */
export type StateChange =
  | { readonly kind: 'slidesSelected' | 'slidesUnselected'; readonly slides: readonly number[] }
  | {
      readonly kind: 'textSelected' | 'textUnselected'
      readonly text: string
      /** Number of the action that has changed the selection. */
      readonly action: number
    }

export function getShownState(presentation: CPresentation): ShownState {
  const { pages, selectedPages, currentIndex, currentDrawings, focus } = presentation
  const text = currentDrawings && focus !== 'thumbnails' ? getTextTargetContent(currentDrawings.controller) : undefined
  return {
    currentIndex,
    selectedIndexes: selectedPages.map(page => pages.indexOf(page)),
    selectedText: text && (getSelectedText(text) ?? ''),
  }
}

/**
 * Returns what was selected or deselected since `before`. Undefined if nothing has changed or `before` is undefined.
 */
export function describeStateChange(
  presentation: CPresentation,
  before: ShownState | undefined,
  action: number,
): StateChange | undefined {
  if (!before) return undefined
  const now = getShownState(presentation)
  const numbered = (indexes: readonly number[]): readonly number[] =>
    indexes.map(index => index + (presentation.props.firstSlideNum ?? 1))
  if (now.currentIndex !== before.currentIndex) return { kind: 'slidesSelected', slides: numbered([now.currentIndex]) }
  const [selected, earlier] = [now.selectedIndexes, before.selectedIndexes]
  if (selected.length !== earlier.length) {
    const isMore = selected.length > earlier.length
    const [all, others] = isMore ? [selected, earlier] : [earlier, selected]
    const slides = numbered(all.filter(index => !others.includes(index)))
    return slides.length > 0 ? { kind: isMore ? 'slidesSelected' : 'slidesUnselected', slides } : undefined
  }
  const [text = '', textBefore = ''] = [now.selectedText, before.selectedText]
  if (text === textBefore) return undefined
  // A selection usually grows or shrinks at one end, so only the difference there is announced.
  const isLess = text.length < textBefore.length
  const [long, short] = isLess ? [textBefore, text] : [text, textBefore]
  const rest = long.startsWith(short)
    ? long.slice(short.length)
    : long.endsWith(short)
      ? long.slice(0, -short.length)
      : undefined
  return rest === undefined
    ? { kind: 'textSelected', text, action }
    : { kind: isLess ? 'textUnselected' : 'textSelected', text: rest, action }
}
