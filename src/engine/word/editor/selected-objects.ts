/*
 * Collects what is selected in a document into a list for the interface. Selected drawings come
 * first, then the paragraph of the current text, which may lie inside one of those drawings. The
 * list is empty if neither can be described.
 */
import { describeParagraph } from '../../common/drawing/control/text/text-properties'
import type { CSelectedObjectInfo } from '../../common/drawing/control/commands/interface-records'
import { getSelectionParagraphProps, getSelectionTextProps } from '../blocks/property-queries'
import type { Document } from '../document/document'
import { isDrawingSelected } from '../document/document-pointer'
import { getCurrentStyleName } from '../document/paragraph-style-commands'
import { currentText } from '../document/position-types'
import { drawingsOf } from '../drawings/drawings-manager'
import { describeSelectedDrawings } from '../drawings/text-placement'

/**
 * Describes the selected drawings and the current paragraph, outermost first. The paragraph is left out if drawings are
 * selected without a cursor in their text.
 */
export function describeSelectedObjects(document: Document): readonly CSelectedObjectInfo[] {
  const manager = drawingsOf(document)
  const drawings = manager && describeSelectedDrawings(manager)
  const found: CSelectedObjectInfo[] = drawings ? [drawings] : []
  // Drawings selected as objects end the list here. With a cursor in their text, the paragraph
  // still follows.
  if (isDrawingSelected(document)) return found
  const text = currentText(document)
  const [props, look] = [getSelectionParagraphProps(text), getSelectionTextProps(text)]
  // Without both paragraph and text properties there is nothing complete to describe, so no entry
  // is added.
  if (props && look) {
    found.push({ kind: 'paragraph', value: describeParagraph(props, look, getCurrentStyleName(document)) })
  }
  return found
}
