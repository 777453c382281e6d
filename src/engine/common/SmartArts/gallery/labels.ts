/*
 * Builds the colour definition and the style definition of the gallery from one table of looks.
 * Both functions go through the same table, so each label name occurs in both definitions with
 * matching colours. To add a label or change its appearance, it is enough to edit the table.
 */
import { FontCollection, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { CColorModifierList } from '../../drawing/format/color-modifiers'
import { schemeColor, type CDrawingColor } from '../../drawing/format/colors'
import { CFontRef, CShapeStyleRefs, CStyleRef } from '../../drawing/format/shape-styles'
import { ColorMethod } from '../model/codes'
import { CSmartArtColorList, CSmartArtColorsDef, CSmartArtColorStyleLabel } from '../model/colours'
import { CSmartArtStyleDef, CSmartArtStyleLabel } from '../model/styles'

const { accent1, lt1, tx1 } = ThemeColorSlot

/** Appearance of the shapes with one style label. `line` and `fill` are indexes of styles in the theme. */
interface LabelLook {
  readonly name: string
  /**
   * Index 0 refers to no style, so nothing is drawn for that part. Styles in the theme count from
   * 1.
   */
  readonly line: number
  readonly fill: number
  readonly lineColor: CDrawingColor
  readonly fillColor: CDrawingColor
  readonly textColor: CDrawingColor
}

const accent = schemeColor(accent1)
const light = schemeColor(lt1)
const dark = schemeColor(tx1)
/**
 * Percentages are in thousandths, so 60,000 means 60%.
 */
const tint = schemeColor(accent1, CColorModifierList.of(['tint', 60_000]))

const box = { line: 2, fill: 1, lineColor: light, fillColor: accent, textColor: light }
/**
 * For connecting lines: with fill 0, only the outline shows.
 */
const stroke = { line: 2, fill: 0, lineColor: tint, fillColor: tint, textColor: dark }

/**
 * Properties after a spread replace those of the preset, so `fillColor: tint` has to follow
 * `...box`.
 */
const looks: readonly LabelLook[] = [
  { name: 'node0', ...box },
  { name: 'node1', ...box },
  { name: 'fgImgPlace1', ...box, fillColor: tint },
  { name: 'revTx', line: 0, fill: 0, lineColor: dark, fillColor: light, textColor: dark },
  { name: 'sibTrans2D1', line: 0, fill: 1, lineColor: tint, fillColor: tint, textColor: light },
  { name: 'sibTrans1D1', ...stroke },
  { name: 'parChTrans1D1', ...stroke },
  { name: 'parChTrans1D2', ...stroke },
]

/**
 * A list with one colour that repeats, so all shapes with the label look the same, however many
 * there are.
 */
const single = (color: CDrawingColor): CSmartArtColorList =>
  new CSmartArtColorList({ meth: ColorMethod.repeat, list: [color] })

/** Creates the colour definition that all layouts of the gallery share. */
export function createColors(): CSmartArtColorsDef {
  return new CSmartArtColorsDef({
    uniqueId: 'urn:diagrams/colors/accent1',
    styleLbl: looks.map(
      ({ name, fillColor, lineColor, textColor }) =>
        new CSmartArtColorStyleLabel({
          name,
          fillClrLst: single(fillColor),
          linClrLst: single(lineColor),
          txFillClrLst: single(textColor),
        }),
    ),
  })
}

export function createStyle(): CSmartArtStyleDef {
  return new CSmartArtStyleDef({
    uniqueId: 'urn:diagrams/style/simple',
    styleLbl: looks.map(({ name, line, fill, lineColor, fillColor, textColor }) => {
      // The references carry the colours again, next to the index of the theme style that they
      // apply to. Effects have index 0 for all labels, so shapes get none.
      const style = new CShapeStyleRefs({
        lnRef: new CStyleRef({ idx: line, color: lineColor }),
        fillRef: new CStyleRef({ idx: fill, color: fillColor }),
        effectRef: new CStyleRef({ idx: 0, color: fillColor }),
        fontRef: new CFontRef({ idx: FontCollection.minor, color: textColor }),
      })
      return new CSmartArtStyleLabel({ name, style })
    }),
  })
}
