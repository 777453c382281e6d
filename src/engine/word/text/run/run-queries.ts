import { parentsOf } from '../containers/item-rows'
import { complexFieldsAt } from '../fields/fields-at-cursor'
import { FieldKind } from '../fields/instruction-rows'
import { RunElementKind } from '../item-contract'
import { isParagraphItem, type CParagraphContentPos } from '../cursor/content-pos'
import { contentPosOf } from '../cursor/text-walk'
import { ReviewType } from '../props/review-info'
import { Character } from './character-classes'
import type { CRunElement } from './run-element'
import { getSelectedText } from './run-text'
import type { CTextRun } from './text-run'

/** Finds the separators in text that is converted to a table. */
export class SeparatorScan {
  readonly isSeparator: (element: CRunElement) => boolean
  /** Positions of the separators, in reading order. */
  readonly positions: CParagraphContentPos[] = []
  hasTab = false
  hasSemicolon = false

  constructor(isSeparator: (element: CRunElement) => boolean) {
    this.isSeparator = isSeparator
  }

  /** Searches a run. Text that is marked as removed is skipped. */
  scan(run: CTextRun): void {
    if (run.reviewType === ReviewType.Removed) return
    run.elements.forEach((element, position) => {
      this.hasTab ||= element.kind === RunElementKind.Tab
      this.hasSemicolon ||= element.codePoint === Character.Semicolon
      const contentPosition = this.isSeparator(element) ? contentPosOf({ run, position }) : undefined
      if (contentPosition) this.positions.push(contentPosition)
    })
  }
}

/** Whether the run is in a link of a table of contents. */
export function isInTocHyperlink(run: CTextRun): boolean {
  const { paragraph } = run
  if (!paragraph?.isInDocument || !contentPosOf({ run, position: 0 })) return false
  const kinds = complexFieldsAt(paragraph, { run, position: 0 }).map(({ instruction }) => instruction.kind)
  const isInLink = parentsOf(run).some(parent => isParagraphItem(parent) && parent.itemKind === 'hyperlink')
  return kinds.includes(FieldKind.Toc) && (isInLink || kinds.includes(FieldKind.Hyperlink))
}

/** Characters of a selection in several runs, in the direction in which it was made. */
export class SelectedCharacters {
  text = ''
  readonly characters: { readonly run: CTextRun; readonly index: number; readonly codePoint: number }[] = []
  /** Whether the list ended early, at an element that is not text. */
  isStopped = false
  private isBackwards = false

  collect(run: CTextRun): void {
    if (!run.isSelected) return
    const text = getSelectedText(run) ?? ''
    this.text = this.isBackwards ? text + this.text : this.text + text
    this.isBackwards = run.selectionStart > run.selectionEnd
    const [start, end] = run.getSelectedRange()
    const indexes = Array.from({ length: end - start }, (_, i) => start + i)
    for (const index of this.isBackwards ? indexes.toReversed() : indexes) {
      const codePoint = run.elements[index]?.codePoint
      if (codePoint === undefined) {
        this.isStopped = true
        return
      }
      this.characters.push({ run, index, codePoint })
    }
  }
}
