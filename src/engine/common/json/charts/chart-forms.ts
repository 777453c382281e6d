/** JSON formats that all parts of charts use: texts, layouts and number formats. */
import type { FieldRecord, Kind } from '../../base/records/records'
import { LayoutMode, LayoutTarget } from '../../charts/model/chart-codes'
import type { ChartPart } from '../../charts/model/parts/chart-part'
import { CChartNumberFormat, CChartTextProps, CManualLayout } from '../../charts/model/parts/records'
import { CLabelText } from '../../charts/model/parts/text-part'
import type { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'
import { deferred, isObject, jsonObject, jsonValue, asList, namedOr, type JsonObject } from '../json-forms'
import { operations } from '../operations'
import { CJsonReader } from '../json-reader'
import { CJsonWriter } from '../json-writer'
import { bodyPr, lstStyle } from '../text/body-props'
import { pPr, rPr } from '../text/run-and-paragraph-props'
import { readTextBody, writeTextBody } from '../text/text-body'
import { source } from './data-sources'

/** Creates the JSON format of a part of a chart from the format of its properties. */
export function partOf<Props extends FieldRecord, Part extends ChartPart<Props>>(
  create: (props: Props) => Part,
  form: JsonObject<Props>,
): Kind<Part> {
  return jsonValue<Part>(
    part => form.toPlain(part.props),
    plain => {
      const props = form.fromPlain(plain)
      return props && create(props)
    },
  )
}

/** Text formatting, written as a text with a single empty paragraph that has this formatting. */
export const txPr: Kind<CChartTextProps> = jsonValue<CChartTextProps>(
  ({ bodyPr: frame, lstStyle: levels, ParaPr, endRunPr }) => ({
    bodyPr: bodyPr.toPlain(frame),
    lstStyle: levels && lstStyle.toPlain(levels),
    content: [
      { pPr: ParaPr && pPr.toPlain(ParaPr), rPr: endRunPr && rPr.toPlain(endRunPr), content: [], type: 'paragraph' },
    ],
    type: 'txBody',
  }),
  plain => {
    if (!isObject(plain)) return undefined
    const [paragraph] = asList(plain.content)
    const { pPr: paragraphProps, rPr: end } = isObject(paragraph) ? paragraph : {}
    const textProps = new CChartTextProps({
      lstStyle: lstStyle.fromPlain(plain.lstStyle),
      ParaPr: pPr.fromPlain(paragraphProps),
      endRunPr: rPr.fromPlain(end),
    })
    textProps.bodyPr = bodyPr.fromPlain(plain.bodyPr) ?? textProps.bodyPr
    return textProps
  },
)

/** Text that a user has typed. It can't refer to styles or lists. */
const rich: Kind<CShapeTextBody> = deferred(() => textBody)
const textBody: Kind<CShapeTextBody> = jsonValue<CShapeTextBody>(
  body => writeTextBody(new CJsonWriter(), body),
  plain => readTextBody(new CJsonReader(), plain),
)

export const labelText = jsonObject(CLabelText, { strRef: source, rich })

export const numFmt = jsonObject(CChartNumberFormat, {})

const mode = namedOr(LayoutMode, LayoutMode.factor)

/** Position and size that a user has given to a part, as fractions of the chart. */
export const manualLayout = jsonObject(CManualLayout, {
  x: 'x',
  y: 'y',
  w: 'w',
  h: 'h',
  xMode: mode,
  yMode: mode,
  wMode: mode,
  hMode: mode,
  layoutTarget: namedOr(LayoutTarget, LayoutTarget.outer),
})

export const [writeLayout, readLayout] = operations(manualLayout)
