import { millimetresPerPoint } from '../../../common/base/constants/units'
import type { RGBA } from '../../../common/drawing/format/rgba'
import { LineAlignment, type RendererBase } from '../../../common/graphics/renderer-base'
import { drawGrapheme } from '../../../common/libfont/graphemes'
import { shapeShownText, textStyleOf } from '../layout/text-measuring'
import { ReviewType } from '../props/review-info'
import type { CRunProps } from '../props/run-props'
import { TabLeader } from '../props/tab-stops'
import type { CRunElement } from '../run/run-element'
import { CRunTab } from '../run/simple-elements'
import { CTextChar } from '../run/text-char'
import { CDecorationList } from './decorations'
import type { CRunDrawState } from './run-draw-state'

// Fractions of the font size
const lineWidth = 1 / 18
const underlineTop = 0.11
const strikeHeight = 0.27

/** Properties that determine the lines along an element. */
interface LineLook {
  readonly props: Readonly<Partial<Pick<CRunProps, 'Underline' | 'Strikeout' | 'DStrikeout' | 'FontSize'>>>
  readonly colors: Pick<CRunDrawState['colors'], 'text' | 'review'>
  readonly reviewType: ReviewType
}

/** Underlines and strikethrough lines of a text. Equal neighbours are joined. */
export class TextLines {
  private readonly underlines = new CDecorationList()
  private readonly strikes = new CDecorationList()

  /**
   * Adds the lines of an element. `lineBase` is the baseline of the line, `base` that of the element, which can be
   * raised. All lengths are in mm.
   */
  add(
    state: LineLook,
    element: CRunElement | undefined,
    {
      left,
      width,
      lineBase,
      base,
    }: { readonly left: number; readonly width: number; readonly lineBase: number; readonly base: number },
  ): void {
    const { props, colors, reviewType: type } = state
    const isUnderlined = props.Underline === true || type === ReviewType.Added
    const isStruck = props.Strikeout === true || type === ReviewType.Removed
    if (!isUnderlined && !isStruck && !props.DStrikeout) return
    const fontSize = (props.FontSize ?? 10) * millimetresPerPoint
    const drawnSize = element instanceof CTextChar ? element.fontSize * millimetresPerPoint : fontSize
    const color = colors.review ?? colors.text
    const line = (list: CDecorationList, top: number, thickness: number): void =>
      list.add({ top, bottom: top, left, right: left + width, lineWidth: thickness, color })
    if (isUnderlined) line(this.underlines, lineBase + underlineTop * fontSize, fontSize * lineWidth)
    const strike = base - strikeHeight * drawnSize
    const thickness = drawnSize * lineWidth
    if (props.DStrikeout) {
      line(this.strikes, strike - thickness, thickness)
      line(this.strikes, strike + thickness, thickness)
    } else if (isStruck) line(this.strikes, strike, thickness)
  }

  draw(renderer: RendererBase): void {
    drawLines(renderer, 'underline', this.underlines)
    drawLines(renderer, 'strike', this.strikes)
  }
}

function drawLines(renderer: RendererBase, command: 'underline' | 'strike', { elements }: CDecorationList): void {
  if (elements.length === 0) return
  renderer.beginCommand(command)
  for (const { top, left, right, lineWidth: thickness, color } of elements) {
    setPen(renderer, color)
    renderer.drawHorizontalLine(LineAlignment.After, top, left, right, thickness)
  }
  renderer.endCommand()
  elements.length = 0
}

/** Strikes out text that isn't in a run. */
export function drawStrike(
  renderer: RendererBase,
  { FontSize = 10 }: Readonly<CRunProps>,
  color: Readonly<RGBA>,
  { left, width, base }: { readonly left: number; readonly width: number; readonly base: number },
): void {
  const fontSize = FontSize * millimetresPerPoint
  const line = { top: base - strikeHeight * fontSize, lineWidth: fontSize * lineWidth }
  const strikes = new CDecorationList()
  strikes.add({ ...line, bottom: line.top, left, right: left + width, color })
  drawLines(renderer, 'strike', strikes)
}

export function setPen(renderer: RendererBase, { R, G, B, A }: Readonly<RGBA>): void {
  renderer.setPenColor(R, G, B, A)
}

export function setBrush(renderer: RendererBase, { R, G, B, A }: Readonly<RGBA>): void {
  renderer.setBrushColor(R, G, B, A)
}

const leaderSigns: Readonly<Partial<Record<TabLeader, string>>> = {
  [TabLeader.Dot]: '.',
  [TabLeader.Hyphen]: '-',
  [TabLeader.MiddleDot]: '·',
}

/**
 * Fills a tab with its leader from `left` on. A line has the colour of the text, characters have the current brush
 * colour. The characters are aligned to a grid that is counted from `right`, the edge of the text, so that they are
 * below each other in successive lines.
 */
export function drawLeader(
  renderer: RendererBase,
  state: CRunDrawState,
  tab: CRunElement,
  box: { readonly left: number; readonly width: number; readonly base: number; readonly right: number },
): void {
  if (!(tab instanceof CRunTab) || tab.leader === TabLeader.None) return
  const { left, width, base, right } = box
  const sign = leaderSigns[tab.leader]
  renderer.beginCommand('leader')
  if (sign === undefined) {
    const fontSize = (state.props.FontSize ?? 10) * millimetresPerPoint
    const thickness = fontSize * lineWidth * (tab.leader === TabLeader.Heavy ? 2 : 1)
    setPen(renderer, state.colors.text)
    renderer.drawHorizontalLine(LineAlignment.After, base + underlineTop * fontSize, left, left + width, thickness)
  } else {
    const [shaped] = shapeShownText(textStyleOf(state.props), sign)
    if (shaped && shaped.width > 0) {
      let x = right - Math.floor((right - left) / shaped.width) * shaped.width
      for (; x + shaped.width <= left + width; x += shaped.width) {
        drawGrapheme(shaped.grapheme, renderer, x, base, shaped.size)
      }
    }
  }
  renderer.endCommand()
}
