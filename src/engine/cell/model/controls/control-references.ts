/** The cells that form controls name, and how they follow them. */
import type { FormulaOwner } from '../../formula/formula-owner'
import { ParsedFormula } from '../../formula/parsed-formula'
import { getRangesOfReference } from '../../formula/text/reference-text'
import type { Range } from '../range/range'
import { restoreOnUndo } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import type { CFormControlShape } from './control-shape'

/** `fmlaLink` has the value of the control, `fmlaRange` the rows of its list. */
type ReferenceField = 'fmlaLink' | 'fmlaRange'
export const referenceFields: readonly ReferenceField[] = ['fmlaLink', 'fmlaRange']

/** Cells of a control as a formula: so they are found again when they move, or their sheet gets another name. */
class ControlReference implements FormulaOwner {
  readonly sheet: Worksheet
  private readonly cells: ControlCells
  private readonly field: ReferenceField
  private readonly formula: ParsedFormula
  /** Undefined until somebody asks. */
  private ranges: readonly Range[] | undefined = undefined

  constructor(cells: ControlCells, field: ReferenceField, sheet: Worksheet, text: string) {
    this.cells = cells
    this.field = field
    this.sheet = sheet
    this.formula = new ParsedFormula(text, this, sheet)
    this.formula.parse({ isFromFile: true })
    sheet.workbook.dependencyGraph.register(this.formula)
  }

  stop(): void {
    this.sheet.workbook.dependencyGraph.unregister(this.formula)
  }

  get range(): Range | undefined {
    this.ranges ??= getRangesOfReference(this.formula.text, this.sheet, { isFormula: true })
    return this.ranges[0]
  }

  getCell(): undefined {
    return undefined
  }

  onFormulaDirty(): void {
    this.ranges = undefined
    this.cells.control.showAnew()
  }

  onFormulaTextChanged(text: string): void {
    this.ranges = undefined
    this.cells.rewrite(this.field, this.sheet, text)
  }
}

/** The cells of one control, while it stands on a sheet. */
export class ControlCells {
  readonly control: CFormControlShape
  private readonly references = new Map<ReferenceField, ControlReference>()

  constructor(control: CFormControlShape) {
    this.control = control
  }

  /** The control has come to the sheet, or names other cells. Without a sheet it has gone. */
  follow(sheet: Worksheet | undefined): void {
    for (const reference of this.references.values()) reference.stop()
    this.references.clear()
    if (!sheet) return
    for (const field of referenceFields) {
      const text = this.control.formProps[field]
      if (text) this.references.set(field, new ControlReference(this, field, sheet, text))
    }
  }

  /** Undefined when no cells are named, or the text can't be read. */
  find(field: ReferenceField): Range | undefined {
    return this.references.get(field)?.range
  }

  /** That is no change of its own: it follows from that of the cells, for everybody. */
  rewrite(field: ReferenceField, sheet: Worksheet, text: string): void {
    const before = this.control.formProps[field]
    // What stands on a sheet that has gone itself comes back with it.
    if (text === before || !sheet.workbook.sheetsById.has(sheet.id)) return
    this.putText(field, text)
    restoreOnUndo(sheet, () => {
      this.putText(field, before)
      this.follow(this.control.sheet)
      this.control.showAnew()
    })
  }

  private putText(field: ReferenceField, text: string | undefined): void {
    const props = this.control.formProps.copy()
    props[field] = text
    this.control.formProps = props.share()
  }
}
