import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { addElement, removeElements } from '../blocks/container-content'
import { moveCursorToElement } from '../blocks/container-cursor'
import { RecalcResult } from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { applyMarkProps } from '../text/paragraph/paragraph-mark'
import type { CParagraph } from '../text/paragraph/paragraph'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { setParagraphStyle } from '../text/paragraph/paragraph-style'
import type { Jc } from '../text/props/paragraph-props'
import { runAction } from './actions'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { setSeenAlignment } from './paragraph-style-commands'

/**
 * Adds empty paragraphs at the end of the text until one reaches `y`, in mm on the last page, and moves the cursor
 * there.
 */
export function addParagraphsDownTo(document: Document, alignment: Jc, y: number): void {
  // Locks are checked for the last paragraph, because the cursor is somewhere else.
  const parts = { elements: document.content.slice(-1), kind: LockCheckKind.CheckParaProps }
  runAction(
    document,
    DocumentAction.ClickAndType,
    () => {
      for (let last = document.content.at(-1); isParagraph(last);) {
        if (last.getPartBounds(last.getPartCount() - 1).bottom >= y) break
        const added = addBehind(document, last)
        if (!added) break
        last = document.content[added.index]
      }
      const reached = document.content.at(-1)
      if (!isParagraph(reached)) return
      setSeenAlignment(reached, alignment)
      moveCursorToElement(document, reached, 'end')
    },
    parts,
  )
}

/**
 * Adds a paragraph after `last`, in the style that follows the style of `last`. Returns undefined if the paragraph
 * doesn't fit on the page.
 */
function addBehind(document: Document, last: CParagraph): CParagraph | undefined {
  const { styles } = document
  const next = document.createParagraph()
  addElement(document, document.content.length, next)
  if (last.pr.Bidi !== undefined) paragraphFields.Bidi.set(next, last.pr.Bidi)
  const style = styles.get(last.styleId)
  const styleId = style && styles.get(style.props.Next) ? style.props.Next : style?.id
  const { Paragraph: standard, ListParagraph: ofLists } = styles.props
  if (styleId !== undefined && styleId !== standard && styleId !== ofLists) setParagraphStyle(next, styleId)
  const { FontSize, RFonts } = last.markPr
  applyMarkProps(next, { ...(FontSize !== undefined && { FontSize, FontSizeCS: FontSize }), RFonts })
  const part = last.parts.at(-1)
  if (!part) return next
  const { x, xLimit, yLimit, column } = part
  const result = next.recalculatePart(0, { x, xLimit, y: part.bounds.bottom, yLimit, column, page: part.page })
  if (result & RecalcResult.Finished) return next
  removeElements(document, next.index)
  return undefined
}
