import { describeParagraph } from '../../common/drawing/control/text-properties'
import type { CSelectedObjectInfo } from '../../common/drawing/control/interface-records'
import { getSelectionParagraphProps, getSelectionTextProps } from '../blocks/property-queries'
import type { Document } from '../document/document'
import { isDrawingSelected } from '../document/document-pointer'
import { getCurrentStyleName } from '../document/paragraph-style-commands'
import { currentText } from '../document/position-types'
import { drawingsOf } from '../drawings/drawings-manager'
import { describeSelectedDrawings } from '../drawings/text-placement'

/** What the cursor stands in, or what is selected, from the outside in. Selected drawings hide the paragraphs in them. */
export function describeSelectedObjects(document: Document): readonly CSelectedObjectInfo[] {
  const manager = drawingsOf(document)
  const drawings = manager && describeSelectedDrawings(manager)
  const found: CSelectedObjectInfo[] = drawings ? [drawings] : []
  if (isDrawingSelected(document)) return found
  const text = currentText(document)
  const [props, look] = [getSelectionParagraphProps(text), getSelectionTextProps(text)]
  if (props && look) {
    found.push({ kind: 'paragraph', value: describeParagraph(props, look, getCurrentStyleName(document)) })
  }
  return found
}
