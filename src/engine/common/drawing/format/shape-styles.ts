import { FontCollection, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { enumeration, int32, part, record } from '../../base/records/records'
import { CColorModifierList } from './color-modifiers'
import { drawingColor, schemeColor } from './colors'

/** Reference to a style in the theme's format scheme, with the colour that replaces the style's placeholder colour. */
export class CStyleRef extends record({ idx: int32, color: drawingColor }, 'flags') {}

export class CFontRef extends record({ idx: enumeration(FontCollection), color: drawingColor }, 'flags') {}

/** Theme styles that a shape uses for everything that it doesn't set itself. */
export class CShapeStyleRefs extends record(
  { lnRef: part(CStyleRef), fillRef: part(CStyleRef), effectRef: part(CStyleRef), fontRef: part(CFontRef) },
  'flags',
) {}

/** Preset shapes that consist of lines. They have no fill, and their text is directly on the page. */
const lineLike: ReadonlySet<unknown> = new Set([
  'line',
  'lineInv',
  'arc',
  'straightConnector1',
  'bentConnector2',
  'bentConnector3',
  'bentConnector4',
  'bentConnector5',
  'curvedConnector2',
  'curvedConnector3',
  'curvedConnector4',
  'curvedConnector5',
  'leftBracket',
  'rightBracket',
  'bracketPair',
  'leftBrace',
  'rightBrace',
  'bracePair',
])

const { accent1, lt1, tx1 } = ThemeColorSlot

function shapeStyle(line: number, fill: number, fontColor: ThemeColorSlot): CShapeStyleRefs {
  const accent = schemeColor(accent1)
  return new CShapeStyleRefs({
    lnRef: new CStyleRef({ idx: line, color: schemeColor(accent1, CColorModifierList.of(['shade', 50_000])) }),
    fillRef: new CStyleRef({ idx: fill, color: accent }),
    effectRef: new CStyleRef({ idx: 0, color: accent }),
    fontRef: new CFontRef({ idx: FontCollection.minor, color: schemeColor(fontColor) }),
  })
}

/** Returns the style of a new shape with the given preset geometry. */
export function createDefaultShapeStyle(preset?: string): CShapeStyleRefs {
  return lineLike.has(preset) ? shapeStyle(1, 0, tx1) : shapeStyle(2, 1, lt1)
}

/** Returns the style of a text box, which has no line and no fill. Its text is light on dark slides. */
export function createPlainShapeStyle(): CShapeStyleRefs {
  return shapeStyle(0, 0, tx1)
}
