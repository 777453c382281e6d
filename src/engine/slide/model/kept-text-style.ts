import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { withMembers } from '../../common/drawing/control/commands/grouping'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { textBodyFields } from '../../common/drawing/shape-text/shape-text-body'
import type { CTextListStyle } from '../../word/text/styles/text-list-style'
import { placeholderOf } from './placeholders'

type ListStyle = Readonly<CTextListStyle> | undefined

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
      const style = before.copy()
      if (textBody.props.lstStyle) style.merge(textBody.props.lstStyle)
      textBodyFields.lstStyle.set(textBody, style.share())
    }
  })
}
