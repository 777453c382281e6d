import { runWithoutHistory } from '../base/history/run-without-history'
import { solidFillFromRgb } from '../drawing/format/fills'
import { convertTextToShapeText } from '../drawing/shape-text/text-conversion'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import type { CRunProps } from '../../word/text/props/run-props'

/** Returns copies of paragraphs with the formatting that shapes support. */
export function documentTextForShape(paragraphs: readonly CParagraph[]): readonly CParagraph[] {
  return runWithoutHistory(() => {
    const texts = convertTextToShapeText(paragraphs)
    for (const run of texts.flatMap(text => [...runsOf(text)])) run.pr = withFill(run.pr)
    return texts
  })
}

/** Properties with the text colour as a fill, by those of the document. Text of the same appearance shares them. */
const withFills = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

/** Stores the colour of text as shapes do. */
function withFill(props: Readonly<CRunProps>): Readonly<CRunProps> {
  const { Color: color, Unifill } = props
  if (!color) return props
  let known = withFills.get(props)
  if (!known) {
    const { r = 0, g = 0, b = 0, Auto } = color
    const fill = Unifill ?? (Auto ? undefined : solidFillFromRgb(r, g, b))
    known = Object.assign(props.copy(), { Color: undefined, Unifill: fill }).share()
    withFills.set(props, known)
  }
  return known
}
