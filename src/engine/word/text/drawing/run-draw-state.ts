import type { ColorContext } from '../../../common/drawing/format/colors'
import { RGBA } from '../../../common/drawing/format/rgba'
import { parentsOf } from '../containers/item-rows'
import { isParagraphItem } from '../cursor/content-pos'
import { compiledRunProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import { type CReviewInfo, ReviewType } from '../props/review-info'
import { HighlightNone, type CRunProps } from '../props/run-props'
import type { CShading } from '../props/shading-border-measure'
import type { CTextRun } from '../run/text-run'
import type { RunSearchMarks } from './line-decorations'
import type { LetterLook } from './letter-painter'
import {
  black,
  docColor,
  drawingColorOf,
  fillColor,
  isLight,
  getReviewColour,
  shadingColor,
  visitedLinkColor,
  white,
} from './text-colors'

/** Colours of a run, determined once for all of its elements. */
interface RunColors {
  readonly text: Readonly<RGBA>
  /** Colour of text with a tracked insertion or removal. */
  readonly review: Readonly<RGBA> | undefined
  readonly shading: Readonly<RGBA> | undefined
  readonly shadedBy: Readonly<CShading> | undefined
  readonly highlight: Readonly<RGBA> | undefined
}

/** Determines the colours in which the runs of a paragraph are drawn. */
export class CRunDrawState implements LetterLook {
  readonly colorContext: ColorContext
  run: CTextRun | undefined = undefined
  props!: Readonly<CRunProps>
  /** Kind of the run's tracked change. The change of a table row also applies to the text in it. */
  reviewType: ReviewType = ReviewType.Common
  colors!: RunColors
  /** Whether the colour shows a tracked change or a link that has been opened. */
  isMarked = false
  /** Search results in each run, or undefined if they aren't shown. */
  foundTexts: ReadonlyMap<CTextRun, RunSearchMarks> | undefined = undefined
  private readonly background: Readonly<RGBA> | undefined
  private readonly rowChange: Readonly<CReviewInfo> | undefined
  private readonly known = new Map<Readonly<CRunProps>, RunColors>()

  constructor(paragraph: CParagraph) {
    this.colorContext = surroundingsOf(paragraph).colorContext
    this.rowChange = paragraph.parent?.rowChange
    const around = paragraph.controls.findLast(({ ownBackground }) => ownBackground)
    this.background =
      shadingColor(paragraph.layoutMemory?.props?.Shd, this.colorContext) ??
      shadingColor(around?.ownBackground, this.colorContext) ??
      paragraph.parent?.textBackground
  }

  /** Returns the ranges of search results in a run of an equation. The pieces of the equation draw them themselves. */
  foundIn(run: CTextRun): readonly { readonly start: number; readonly end: number }[] {
    const marks = this.foundTexts?.get(run)
    if (!marks) return []
    const [starts, ends] = [marks.starts, marks.ends].map(counts => [...counts.keys()].sort((a, b) => a - b))
    // The first result can begin in the previous run.
    if (starts && ends?.[0] !== undefined && ends[0] <= (starts[0] ?? Infinity)) starts.unshift(0)
    return starts?.map((start, i) => ({ start, end: ends?.[i] ?? run.elements.length })) ?? []
  }

  /** Determines the colours of a run. Does nothing if it is already the current one. */
  setCurrentRun(run: CTextRun): void {
    if (this.run === run) return
    this.run = run
    this.props = compiledRunProps(run)
    const containers = parentsOf(run).flatMap(parent => (isParagraphItem(parent) ? parent : []))
    const behind = containers.find(({ ownBackground }) => ownBackground)?.ownBackground
    const colors = behind
      ? this.findColors(this.props, shadingColor(behind, this.colorContext))
      : this.colorsOf(this.props)
    const { rowChange } = this
    const info = rowChange?.Type === ReviewType.Removed ? rowChange : (run.reviewInfo ?? rowChange)
    this.reviewType = info?.Type ?? ReviewType.Common
    const isTracked = this.reviewType !== ReviewType.Common
    const special = isTracked
      ? getReviewColour(info ?? {})
      : !run.isInContents && containers.some(({ isVisited }) => isVisited)
        ? visitedLinkColor(this.colorContext)
        : undefined
    this.isMarked = special !== undefined
    this.colors = special ? { ...colors, text: special, review: isTracked ? special : undefined } : colors
  }

  get color(): Readonly<RGBA> {
    return this.colors.text
  }

  /** Returns the appearance of text that isn't in a run, such as a list marker. */
  lookOf(props: Readonly<CRunProps>): LetterLook {
    return { props, color: this.colorsOf(props).text, colorContext: this.colorContext }
  }

  colorsOf(props: Readonly<CRunProps>): RunColors {
    let colors = this.known.get(props)
    if (!colors) this.known.set(props, (colors = this.findColors(props)))
    return colors
  }

  private findColors(props: Readonly<CRunProps>, background = this.background): RunColors {
    const { Shd, HighlightColor: drawn, Highlight: highlight = HighlightNone } = props
    const shading = drawn ? drawingColorOf(drawn, this.colorContext) : shadingColor(Shd, this.colorContext)
    return {
      text: this.textColor(props, shading ?? background),
      review: undefined,
      shading,
      shadedBy: Shd,
      highlight: highlight === HighlightNone ? undefined : docColor(highlight),
    }
  }

  private textColor(props: Readonly<CRunProps>, background: Readonly<RGBA> | undefined): RGBA {
    const fill = props.TextFill ?? props.Unifill
    if (fill) return fillColor(fill, this.colorContext)
    const { Color: color, FontRef: reference } = props
    if (color && !color.Auto) return docColor(color)
    if (reference?.color && !reference.color.isEmpty()) return drawingColorOf(reference.color, this.colorContext)
    return (background && !isLight(background) ? white : black).copy()
  }
}
