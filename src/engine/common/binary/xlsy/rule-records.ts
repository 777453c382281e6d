/** Records of conditional formats and data validation rules. */
import { storedColor } from '../../../cell/format/format-records'
import { RgbColor, type CellColor } from '../../../cell/format/cell-colors'
import {
  c_oZylCfvoType,
  CondFormatIconSet,
  CondFormatOperator,
  CondFormatTimePeriod,
  CondFormatType,
  ImeMode,
  ValidationOperator,
} from '../../../cell/format/format-names'
import { CondColorScale } from '../../../cell/model/conditional/color-scale'
import { type CondElement, CondFormatRule } from '../../../cell/model/conditional/cond-format-rule'
import { CondFormulaElement } from '../../../cell/model/conditional/cond-formula'
import { CondValueObject } from '../../../cell/model/conditional/cond-value-object'
import { CondDataBar } from '../../../cell/model/conditional/data-bar'
import { CondIcon, CondIconSet } from '../../../cell/model/conditional/icon-set'
import { rebasedFormula } from '../../../cell/model/conditional/moved-formula'
import type { CellRule } from '../../../cell/model/conditional/rule-store'
import { rectangleTexts } from '../../../cell/model/rectangle-kinds'
import { ValidationFormula } from '../../../cell/model/validation/validation-formula'
import { ValidationErrorStyle, ValidationRule, ValidationType } from '../../../cell/model/validation/validation-rule'
import type { Worksheet } from '../../../cell/model/worksheet'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import { recordList, recordsOf, repeated } from '../../base/records/forms'
import { bool, converted, enumeration, int32, Kind, list, nested, record, string } from '../../base/records/records'
import type { DifferentialFormats } from './differential-formats'
import { sheetRecords } from './record-kinds'
import {
  colorScaleNumbers,
  conditionalRuleNumbers,
  dataBarNumbers,
  dataValidationNumbers,
  dataValidationsNumbers,
  iconNumbers,
  iconSetNumbers,
  listEntry,
  ruleElementNumbers,
  SheetRecord,
  valueObjectNumbers,
} from './record-numbers'
import type { XlsySaveContext } from './save-context'
import { allIn, numbered } from '../stored-fields'
import { formulaIn } from './stored-formulas'

/**
 * Returns the rules as the file stores them. In copied cells without their hidden rows, each rule's ranges and formulas
 * are moved with the cells that are left.
 */
function rulesForFile<Rule extends CellRule<Rule>>(
  rules: readonly Rule[],
  sheet: Worksheet,
  context: XlsySaveContext,
): Rule[] {
  // Formula texts in the workbook differ in form from those in the file, so each text passes
  // through this function before it is written.
  const toFile = formulaIn('file', sheet)
  // Without a selection the cells keep their places, so the ranges stay as they are and only the
  // formula texts are converted.
  if (!context.selection) return rules.map(rule => rule.mapFormulas(toFile))
  return rules.flatMap(rule => {
    const { ranges: before = [] } = rule
    // A range outside the selection, or with only hidden rows, gives undefined and is dropped
    // here. With rows 1, 3 and 6 hidden, A4:A5 has two hidden rows above it and becomes A2:A3.
    const ranges = before.flatMap(range => context.rangeInPayload(range) ?? [])
    // A rule with no range left would apply to no copied cell, so it is left out of the payload.
    if (ranges.length === 0) return []
    // The formula is moved first and converted second, because rebasedFormula works on the
    // workbook's own text. It needs the ranges from before and after the move: for A4:A5 moved to
    // A2:A3, the text A4>1 becomes A2>1.
    return rule.mapFormulas(text => toFile(rebasedFormula(text, sheet, before, ranges))).with({ ranges })
  })
}

// Conditional formats

const valueObject = recordList(CondValueObject, numbered(valueObjectNumbers, { type: enumeration(c_oZylCfvoType) }))
const valueObjects = repeated(valueObject)

/** File format of the axis colour of data bars. A missing colour is read as black. */
class AxisColor extends Kind<CellColor> {
  write(stream: MemoryStream, color: CellColor): void {
    storedColor.write(stream, color)
  }

  read(stream: BinaryStreamReader, length?: number): CellColor {
    return storedColor.read(stream, length) ?? new RgbColor({ rgb: 0 })
  }
}

/**
 * These four colours share one plain format. The axis colour stays among the other fields, because
 * it needs its own handling of a missing value.
 */
const { color, negativeColor, borderColor, negativeBorderColor, ...otherBarFields } = dataBarNumbers
const dataBar = recordList(CondDataBar, {
  ...numbered(otherBarFields, { valueObjects, axisColor: new AxisColor() }),
  ...allIn({ color, negativeColor, borderColor, negativeBorderColor }, storedColor),
})
const iconSetCode = enumeration(CondFormatIconSet)
const iconSet = recordList(
  CondIconSet,
  numbered(iconSetNumbers, {
    iconSet: iconSetCode,
    valueObjects,
    customIcons: repeated(recordList(CondIcon, numbered(iconNumbers, { iconSet: iconSetCode }))),
  }),
)
const colorScale = recordList(
  CondColorScale,
  numbered(colorScaleNumbers, { valueObjects, colors: repeated(storedColor) }),
)

/**
 * Stored form of one element of a rule. The file has a separate optional field for each kind of
 * element, and writing fills just one of them.
 */
class StoredElement extends record({
  formula: string,
  colorScale: nested(CondColorScale),
  dataBar: nested(CondDataBar),
  iconSet: nested(CondIconSet),
}) {}

/**
 * Translates between the model's element classes and the record with four optional fields. On
 * reading, the first field present wins, in the order colour scale, data bar, icon set, formula. A
 * record with none of them gives undefined instead of an empty formula.
 */
const ruleElement = converted(
  recordList(StoredElement, numbered(ruleElementNumbers, { colorScale, dataBar, iconSet })),
  (element: CondElement) => {
    if (element instanceof CondColorScale) return new StoredElement({ colorScale: element })
    if (element instanceof CondDataBar) return new StoredElement({ dataBar: element })
    return new StoredElement(element instanceof CondIconSet ? { iconSet: element } : { formula: element.Text ?? '' })
  },
  ({ formula, colorScale: scale, dataBar: bar, iconSet: icons }) =>
    scale ?? bar ?? icons ?? (formula === undefined ? undefined : new CondFormulaElement({ Text: formula })),
)

/**
 * Built anew for each context, unlike the constant formats above, because the field dxf is stored
 * as a reference into that context's own list of differential formats.
 */
function conditionalFormats(dxfs: DifferentialFormats): Kind<readonly CondFormatRule[]> {
  const rule = recordList(
    CondFormatRule,
    numbered(conditionalRuleNumbers, {
      dxf: dxfs.reference,
      operator: enumeration(CondFormatOperator),
      timePeriod: enumeration(CondFormatTimePeriod),
      type: enumeration(CondFormatType),
      ruleElements: repeated(ruleElement),
      ranges: rectangleTexts,
    }),
  )
  return recordsOf(listEntry, rule)
}

sheetRecords.register(SheetRecord.ConditionalFormatting, {
  isCopied: true,
  write(sheet, context) {
    const rules = rulesForFile(sheet.conditionalFormats, sheet, context)
    conditionalFormats(context.differentialFormats).write(context.stream, rules)
  },
  read(sheet, context) {
    const rules = conditionalFormats(context.differentialFormats).read(context.stream) ?? []
    // The records must be read now, while the stream stands at them, but the sheet gets its rules
    // only in this callback. Until it has run, the rules from the file are not on the sheet.
    context.whenSheetsAreRead(() => {
      const toStored = formulaIn('stored', sheet)
      // The new id replaces whatever the rule had, so no id of a rule survives saving and
      // reopening. It is set on a copy before share() is called.
      sheet.conditionalFormats = rules.map(rule =>
        Object.assign(rule.mapFormulas(toStored).copy(), { id: objectRegistry.newId() }).share(),
      )
    })
  },
})

// Data validation

const validationFormula = converted(
  string,
  ({ text = '' }: ValidationFormula) => text,
  text => new ValidationFormula({ text }),
)
const validationRule = recordList(
  ValidationRule,
  numbered(dataValidationNumbers, {
    type: enumeration(ValidationType),
    errorStyle: enumeration(ValidationErrorStyle),
    imeMode: enumeration(ImeMode),
    operator: enumeration(ValidationOperator),
    ranges: rectangleTexts,
    formula1: validationFormula,
    formula2: validationFormula,
    list: validationFormula,
  }),
)

/** Data validation of one sheet. The position of the input window, which other programs use, is saved unchanged. */
class StoredValidations extends record({
  disablePrompts: bool,
  xWindow: int32,
  yWindow: int32,
  rules: list(nested(ValidationRule)),
}) {}
const validations = recordList(
  StoredValidations,
  numbered(dataValidationsNumbers, { rules: recordsOf(listEntry, validationRule) }),
)
/** Position of each sheet's input window, as it was read. */
const windows = new WeakMap<Worksheet, Readonly<StoredValidations>>()

sheetRecords.register(SheetRecord.DataValidations, {
  isCopied: true,
  write(sheet, context) {
    const rules = rulesForFile(sheet.validations, sheet, context)
    // Starts from the window position that was read for this sheet, or from an empty record for a
    // sheet that did not come from a file. The entry in the map is shared, so a copy is changed
    // instead; the two assignments below then put in the sheet's current state.
    const stored: StoredValidations = (windows.get(sheet) ?? new StoredValidations()).copy()
    stored.disablePrompts = sheet.hidesInputMessages
    // With no rules the field is left undefined. The reader turns a missing list back into an
    // empty one.
    stored.rules = rules.length > 0 ? rules : undefined
    validations.write(context.stream, stored)
  },
  read(sheet, context) {
    const { rules = [], disablePrompts, xWindow, yWindow } = validations.read(context.stream)
    sheet.hidesInputMessages = disablePrompts
    // Only the position is kept. Rules and the prompt setting can change after opening, so saving
    // takes those from the sheet.
    windows.set(sheet, new StoredValidations({ xWindow, yWindow }).share())
    // Waits for the same moment as the conditional formats, since these formulas go through the
    // same conversion and the rules get new ids in the same way.
    context.whenSheetsAreRead(() => {
      const toStored = formulaIn('stored', sheet)
      sheet.validations = rules.map(rule =>
        Object.assign(rule.mapFormulas(toStored).copy(), { id: objectRegistry.newId() }).share(),
      )
    })
  },
})
