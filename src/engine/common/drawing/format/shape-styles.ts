import { FontCollection, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { enumeration, int32, part, record } from '../../base/records/records'
import { CColorModifierList } from './color-modifiers'
import { drawingColor, schemeColor } from './colors'

/** A reference to a style of the theme's format scheme, with the colour that the style's placeholder takes. */
export class CStyleRef extends record({ idx: int32, color: drawingColor }, 'flags') {}

export class CFontRef extends record({ idx: enumeration(FontCollection), color: drawingColor }, 'flags') {}

/** What a shape takes from the theme where it says nothing itself. */
export class CShapeStyleRefs extends record(
  { lnRef: part(CStyleRef), fillRef: part(CStyleRef), effectRef: part(CStyleRef), fontRef: part(CFontRef) },
  'flags',
) {}

/** Shapes that are drawn as a line: they have no fill, and their text stands on the page. */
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

const { accent1, dk1, lt1, tx1 } = ThemeColorSlot

function shapeStyle(line: number, fill: number, fontColor: ThemeColorSlot): CShapeStyleRefs {
  const accent = schemeColor(accent1)
  return new CShapeStyleRefs({
    lnRef: new CStyleRef({ idx: line, color: schemeColor(accent1, CColorModifierList.of(['shade', 50_000])) }),
    fillRef: new CStyleRef({ idx: fill, color: accent }),
    effectRef: new CStyleRef({ idx: 0, color: accent }),
    fontRef: new CFontRef({ idx: FontCollection.minor, color: schemeColor(fontColor) }),
  })
}

/** The style of a new shape of that preset geometry. */
export function createDefaultShapeStyle(preset?: string): CShapeStyleRefs {
  return lineLike.has(preset) ? shapeStyle(1, 0, tx1) : shapeStyle(2, 1, lt1)
}

/** The style of a text box: no line, no fill. */
export function createPlainShapeStyle(): CShapeStyleRefs {
  return shapeStyle(0, 0, dk1)
}
