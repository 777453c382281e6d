/** Records that titles, labels, axes and legends have in common. */
import { childRecords } from '../../base/records/forms'
import { bool, string } from '../../base/records/records'
import { LayoutMode, LayoutTarget } from '../../charts/model/chart-codes'
import { CChartNumberFormat, CManualLayout } from '../../charts/model/parts/records'
import { CLabelText } from '../../charts/model/parts/text-part'
import { textBody } from '../drawing/form-states'
import { numbered } from '../stored-fields'
import { boolElement, codeElement, doubleElement, perhapsEmpty } from './chart-kinds'
import { textReference } from './data-sources'
import { labelTextNumbers, manualLayoutNumbers, numberFormatNumbers } from './record-numbers'

const mode = codeElement(LayoutMode)

/**
 * Position and size of a title, a legend or another part of a chart. The record can be empty, which means that the user
 * hasn't moved the part.
 */
export const storedLayout = perhapsEmpty(
  CManualLayout,
  childRecords(
    CManualLayout,
    numbered(manualLayoutNumbers, {
      layoutTarget: codeElement(LayoutTarget),
      xMode: mode,
      yMode: mode,
      wMode: mode,
      hMode: mode,
      x: doubleElement,
      y: doubleElement,
      w: doubleElement,
      h: doubleElement,
    }),
  ),
)

export const storedNumberFormat = childRecords(
  CChartNumberFormat,
  numbered(numberFormatNumbers, { formatCode: string, sourceLinked: boolElement }),
)

/** A number format in an extended chart. */
export const plainNumberFormat = childRecords(
  CChartNumberFormat,
  numbered(numberFormatNumbers, { formatCode: string, sourceLinked: bool }),
)

export const storedLabelText = childRecords(
  CLabelText,
  numbered(labelTextNumbers, { strRef: textReference, rich: textBody }),
)
