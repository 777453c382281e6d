import { record } from '../../../common/base/records/records'
import { layered } from '../../../common/drawing/format/field-kinds'
import { registerHigherRecord } from '../../../common/drawing/format/higher-records'
import { CParagraphProps } from '../props/paragraph-props'
import { allFonts } from '../props/run-fonts'
import { CRunProps } from '../props/run-props'

const level = layered(CParagraphProps)
const names = ['Lvl0', 'Lvl1', 'Lvl2', 'Lvl3', 'Lvl4', 'Lvl5', 'Lvl6', 'Lvl7', 'Lvl8'] as const

/** Paragraph properties for the levels 0 to 8, in one shape or in all shapes of a master. */
export class CTextListStyle extends record({
  Lvl0: level,
  Lvl1: level,
  Lvl2: level,
  Lvl3: level,
  Lvl4: level,
  Lvl5: level,
  Lvl6: level,
  Lvl7: level,
  Lvl8: level,
}) {
  getLevel(index: number): Readonly<CParagraphProps> | undefined {
    const name = names[index]
    return name && this[name]
  }

  /** Sets the properties of a level. Undefined removes them. */
  setLevel(index: number, props: Readonly<CParagraphProps> | undefined): void {
    const name = names[index]
    if (name) this[name] = props
  }

  /** Merges the set fields of `props` into a level. A font among them is used for all characters. */
  applyToLevel(index: number, props: Readonly<CParagraphProps>): void {
    const applied = props.copy()
    const text = props.DefaultRunPr?.copy() ?? new CRunProps()
    const font = text.RFonts.Latin?.Name
    if (font) text.RFonts = allFonts(font)
    applied.DefaultRunPr = text
    this.setLevel(index, (this.getLevel(index) ?? new CParagraphProps()).copy().merge(applied))
  }
}

registerHigherRecord('textListStyle', CTextListStyle)
