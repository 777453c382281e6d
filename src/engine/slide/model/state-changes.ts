import { getTextTargetContent } from '../../common/drawing/control/text-target'
import { getSelectedText } from '../../word/blocks/text-queries'
import type { CPresentation } from './presentation'

/** What was shown and selected at some moment. */
export interface ShownState {
  /** -1 when nothing was shown. */
  readonly currentIndex: number
  readonly selectedIndexes: readonly number[]
  /** Empty when only a cursor stood there, undefined without one. */
  readonly selectedText: string | undefined
}

/** What a screen can tell its user. Slides have the numbers that they show. */
export type StateChange =
  | { readonly kind: 'slidesSelected' | 'slidesUnselected'; readonly slides: readonly number[] }
  | {
      readonly kind: 'textSelected' | 'textUnselected'
      readonly text: string
      /** The action that has changed the state. */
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

/** What has been selected or is no longer since then; undefined when that is the same, or when nothing is known of before. */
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
  // Selecting mostly goes on at one end: only what is new there is worth telling.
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
