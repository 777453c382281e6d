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

/** The colours of a run, found once for all of its elements. */
interface RunColors {
  readonly text: Readonly<RGBA>
  /** Of text that was added or removed while changes were tracked. */
  readonly review: Readonly<RGBA> | undefined
  readonly shading: Readonly<RGBA> | undefined
  readonly shadedBy: Readonly<CShading> | undefined
  readonly highlight: Readonly<RGBA> | undefined
}

/** Finds the colours in which the runs of a paragraph are drawn. */
export class CRunDrawState implements LetterLook {
  readonly colorContext: ColorContext
  run: CTextRun | undefined = undefined
  props!: Readonly<CRunProps>
  /** How the run was added or removed while changes were tracked. A table row takes its text along. */
  reviewType: ReviewType = ReviewType.Common
  colors!: RunColors
  /** The colour tells that the text was changed, or its link opened. */
  isMarked = false
  /** The results of a search; undefined where they don't show. */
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

  /** What a search has found in a run of an equation, whose pieces show it themselves. */
  foundIn(run: CTextRun): readonly { readonly start: number; readonly end: number }[] {
    const marks = this.foundTexts?.get(run)
    if (!marks) return []
    const [starts, ends] = [marks.starts, marks.ends].map(places => [...places.keys()].sort((a, b) => a - b))
    // It can begin in the run before.
    if (starts && ends?.[0] !== undefined && ends[0] <= (starts[0] ?? Infinity)) starts.unshift(0)
    return starts?.map((start, i) => ({ start, end: ends?.[i] ?? run.elements.length })) ?? []
  }

  /** Costs nothing for the current run. */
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

  /** For text that stands in no run, such as a list marker. */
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
