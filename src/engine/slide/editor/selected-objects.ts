/*
 * Builds a list of at most two records about the selection on a slide: first the selected
 * drawings, then the paragraph with the cursor. Both are read from the editor's drawings object,
 * so the list is empty while there is none.
 */
import { describeSelection } from '../../common/drawing/control/commands/describe-selection'
import type { CSelectedObjectInfo } from '../../common/drawing/control/commands/interface-records'
import { describeParagraph } from '../../common/drawing/control/text/text-properties'
import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import { getSelectionParagraphProps, getSelectionTextProps } from '../../word/blocks/property-queries'
import type { PresentationEditor } from './presentation-editor'

/** Describes the selected drawings and the paragraph with the cursor. */
export function describeSelectedObjects({ drawings }: PresentationEditor): readonly CSelectedObjectInfo[] {
  const selected = drawings && describeSelection(drawings)
  const found: CSelectedObjectInfo[] = selected ? [selected] : []
  const text = drawings && getTextTargetContent(drawings)
  const [props, look] = [text && getSelectionParagraphProps(text), text && getSelectionTextProps(text)]
  // The paragraph is left out unless both its own properties and those of its text are found.
  if (props && look) found.push({ kind: 'paragraph', value: describeParagraph(props, look, undefined) })
  return found
}
