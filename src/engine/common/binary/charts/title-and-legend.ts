import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { childRecords, repeated } from '../../base/records/forms'
import { bool, converted, enumeration, Kind } from '../../base/records/records'
import { LegendPosition, SideAlignment } from '../../charts/model/chart-codes'
import { CChartLegend, CChartLegendProps } from '../../charts/model/parts/legend'
import { CLegendEntry, CManualLayout } from '../../charts/model/parts/records'
import { CChartTitle, CChartTitleProps } from '../../charts/model/parts/title'
import { numbered } from '../stored-fields'
import { boolElement, codeElement, intElement, partOf, shapeProps, textProps } from './chart-kinds'
import { storedLabelText, storedLayout } from './layout-records'
import { extendedLegendNumbers, legendEntryNumbers, legendNumbers, titleNumbers } from './record-numbers'

const align = enumeration(SideAlignment)

/** Title of a chart or an axis. */
export const storedTitle: Kind<CChartTitle> = partOf(
  props => new CChartTitle(props),
  childRecords(
    CChartTitleProps,
    numbered(titleNumbers, {
      tx: storedLabelText,
      layout: storedLayout,
      overlay: boolElement,
      spPr: shapeProps,
      txPr: textProps,
      align,
    }),
  ),
)

/** A legend entry with its own text properties. An entry that has only a number is left out of the legend. */
const legendEntry: Kind<CLegendEntry> = converted<CLegendEntry, CLegendEntry>(
  childRecords(CLegendEntry, numbered(legendEntryNumbers, { idx: intElement, delete: boolElement, txPr: textProps })),
  entry => entry,
  entry => {
    if (!entry.txPr) entry.delete ??= true
    return entry
  },
)

export const storedLegend: Kind<CChartLegend> = partOf(
  props => new CChartLegend(props),
  converted<CChartLegendProps, CChartLegendProps>(
    childRecords(
      CChartLegendProps,
      numbered(legendNumbers, {
        legendPos: codeElement(LegendPosition),
        legendEntry: repeated(legendEntry),
        layout: storedLayout,
        overlay: boolElement,
        spPr: shapeProps,
        txPr: textProps,
        align,
      }),
    ),
    props => {
      const stored = props.copy()
      stored.layout ??= new CManualLayout()
      return stored
    },
    props => props,
  ),
)

// Extended charts

const { b, l, r, t, tr } = LegendPosition
/**
 * Sides of the chart by their number in files. The top right corner is written as the right side, and an unknown
 * position as 4.
 */
const sides = [l, r, t, b]
const otherSide = 4

/** Position of the legend in extended charts, which only support the four sides. */
class LegendSide extends Kind<LegendPosition> {
  override readonly valueType = 1

  write(stream: MemoryStream, position: LegendPosition): void {
    const side = sides.indexOf(position === tr ? r : position)
    stream.writeByte(side < 0 ? otherSide : side)
  }

  read(stream: BinaryStreamReader): LegendPosition | undefined {
    return sides[stream.readByte()]
  }
}

export const extendedLegend: Kind<CChartLegend> = partOf(
  props => new CChartLegend(props),
  childRecords(
    CChartLegendProps,
    numbered(extendedLegendNumbers, {
      txPr: textProps,
      spPr: shapeProps,
      legendPos: new LegendSide(),
      align,
      overlay: bool,
    }),
  ),
)
