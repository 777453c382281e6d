import { attributeBlock, type Form } from '../../base/records/forms'
import { CFontRef, CStyleRef } from '../../drawing/format/shape-styles'
import { storedDrawingColor } from './color-records'

/** File format of a reference to a style of the theme, with the colour that the style is shown in. */
export const storedStyleRef: Form<CStyleRef> = attributeBlock(CStyleRef, { idx: 0 }, { color: [0, storedDrawingColor] })

export const storedFontRef: Form<CFontRef> = attributeBlock(CFontRef, { idx: 0 }, { color: [0, storedDrawingColor] })
