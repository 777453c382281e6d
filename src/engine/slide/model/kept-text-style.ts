import { FontCollection } from '../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { withMembers } from '../../common/drawing/control/commands/grouping'
import type { CFontRef } from '../../common/drawing/format/shape-styles'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { textBodyFields } from '../../common/drawing/shape-text/shape-text-body'
import { levelIndexes } from '../../word/text/props/levels'
import { CRunFonts } from '../../word/text/props/run-fonts'
import type { CTextListStyle } from '../../word/text/styles/text-list-style'
import { placeholderOf } from './placeholders'

type ListStyle = Readonly<CTextListStyle> | undefined

/** Returns a text style without the fonts and colours that the style of a shape overrides. */
function styleBelow(fontRef: Readonly<CFontRef> | undefined, style: Readonly<CTextListStyle>): CTextListStyle {
  const { idx: collection = FontCollection.none, color } = fontRef ?? {}
  const rest = style.copy()
  for (const level of levelIndexes) {
    const props = style.getLevel(level)?.copy()
    const text = props?.DefaultRunPr?.copy()
    if (!props || !text) continue
    if (collection !== FontCollection.none) text.RFonts = new CRunFonts()
    if (color?.hasAny()) text.Unifill = undefined
    props.DefaultRunPr = text
    rest.setLevel(level, props)
  }
  return rest
}

/**
 * Gives copied texts the default text style of the presentation from which they come, unless it is the same where they
 * are pasted (`now`). The drawings must not be there yet.
 */
export function keepTextStyle(drawings: readonly GraphicObjectBase[], before: ListStyle, now?: ListStyle): void {
  if (!before || (now && before.isEqual(now))) return
  runWithoutHistory(() => {
    for (const drawing of drawings.flatMap(withMembers)) {
      const { textBody } = drawing instanceof Shape && !placeholderOf(drawing) ? drawing : {}
      if (!textBody) continue
      const style = styleBelow(drawing.props.style?.fontRef, before)
      if (textBody.props.lstStyle) style.merge(textBody.props.lstStyle)
      textBodyFields.lstStyle.set(textBody, style.share())
    }
  })
}
