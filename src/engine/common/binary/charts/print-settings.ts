/** The binary form of a chart's print settings, which are separate from those of the document. */
import { childRecords } from '../../base/records/forms'
import { converted, string, type Kind } from '../../base/records/records'
import {
  CChartHeaderFooter,
  CChartPageMargins,
  CChartPageSetup,
  CChartPrintSettings,
} from '../../charts/model/parts/records'
import { numbered } from '../stored-fields'
import { headerFooterNumbers, pageMarginNumbers, pageSetupNumbers, printSettingsNumbers } from './record-numbers'

/** Length units with their size in mm. */
const units: ReadonlyMap<string, number> = new Map([
  ['mm', 1],
  ['cm', 10],
  ['in', 25.4],
  ['pt', 25.4 / 72],
  ['pc', 25.4 / 6],
  ['pi', 25.4 / 6],
])

/** A length in mm, stored as text with its unit, such as "297mm". */
const paperLength: Kind<number> = converted<number, string>(
  string,
  length => `${length}mm`,
  text => {
    const [, number, unit = ''] = /^\s*(\d+(?:\.\d+)?)\s*([a-z]+)\s*$/.exec(text) ?? []
    const factor = units.get(unit)
    return factor && Number(number) * factor
  },
)

export const storedPrintSettings = childRecords(
  CChartPrintSettings,
  numbered(printSettingsNumbers, {
    headerFooter: childRecords(CChartHeaderFooter, headerFooterNumbers),
    pageMargins: childRecords(CChartPageMargins, pageMarginNumbers),
    pageSetup: childRecords(
      CChartPageSetup,
      numbered(pageSetupNumbers, { paperHeight: paperLength, paperWidth: paperLength }),
    ),
  }),
)
