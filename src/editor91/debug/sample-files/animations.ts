/*
 * Builds a presentation of four slides whose drawings have animation effects. For each slide, the
 * drawings are made first, then a list of plain effect descriptions is turned into one timing,
 * which is stored on the slide. The descriptions refer to drawings by their ids, so the drawings
 * must exist before the timing. On the last slide, the effects move to a sequence that starts with
 * a press on another shape.
 */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import type { GraphicObjectBase } from '../../../engine/common/drawing/objects/graphic-object-base'
import { createShape } from '../../../engine/common/drawing/objects/shape/shape-factory'
import type { PresentationEditor } from '../../../engine/slide/editor/presentation-editor'
import { pageFields } from '../../../engine/slide/model/page-props'
import type { CPresentation } from '../../../engine/slide/model/presentation'
import type { Slide } from '../../../engine/slide/model/slide'
import { SlideLayoutType } from '../../../engine/slide/model/slide-codes'
import { addDrawing } from '../../../engine/slide/model/slide-page'
import { changeEffects, type TimingChange } from '../../../engine/slide/model/timing/effect-edits'
import { addPresetEffects } from '../../../engine/slide/model/timing/preset-effects'
import { withDelay, withStart, type EffectStart } from '../../../engine/slide/model/timing/effect-properties'
import { rebuildSequences, renumber, sequencesOf } from '../../../engine/slide/model/timing/sequences'
import { CIterate, CShapeTarget, CTextTarget, type TimeNode } from '../../../engine/slide/model/timing/time-node-props'
import { IterateType, PresetClass, TextRangeKind } from '../../../engine/slide/model/timing/timing-codes'
import { CSlideTiming, CTimingTree } from '../../../engine/slide/model/timing/timing-tree'
import { changeProps, changeTargets } from '../../../engine/slide/model/timing/tree-walks'
import { PresentationWriter, write } from './talk'

interface SampleEffect {
  readonly drawing: GraphicObjectBase | undefined
  readonly presetClass: number
  readonly id: number
  readonly subtype?: number
  readonly start?: EffectStart
  readonly delay?: number
  /** Index of the text line that the effect changes. Undefined for the whole drawing. */
  readonly line?: number
  readonly change?: (effect: TimeNode) => TimeNode
}

const { entr, exit, emph, path } = PresetClass

/**
 * Adds the effects one after the other, each pass continuing with the timing from the pass before.
 * `addPresetEffects` also returns a set of effects, and `changeEffects` gets that set, so that
 * start, delay and target of one entry don't spread to earlier ones. Entries without a drawing are
 * skipped, and an empty list gives undefined.
 */
function timingOf(effects: readonly SampleEffect[]): CSlideTiming | undefined {
  let result: TimingChange = { timing: undefined, effects: new Set() }
  for (const { drawing, presetClass, id, subtype = 0, start = 'onClick', delay = 0, line, change } of effects) {
    if (!drawing) continue
    const selection = { selected: new Set<number>(), drawings: [drawing.id] }
    result = addPresetEffects(result.timing, { presetClass, id, subtype }, selection)
    if (!result.timing) continue
    result = changeEffects(result.timing, result.effects, effect => {
      const txEl = new CTextTarget({ kind: TextRangeKind.pRg, st: line, end: line })
      // A single line is a range that starts and ends at the same index. The check is against
      // undefined because 0 is a valid index: a test for truth would make the effect of the first
      // line change the whole drawing.
      const target = new CShapeTarget({ spid: drawing.id, txEl: line === undefined ? undefined : txEl })
      // Each call makes a new copy of the target, so that no two nodes share one object.
      const placed = withDelay(
        withStart(
          changeTargets(effect, () => target.copy()),
          start,
        ),
        delay,
      )
      // The entry's own change comes last and gets the effect with target, start and delay in
      // place, so it can still override them.
      return change?.(placed) ?? placed
    })
  }
  return result.timing
}

/** Returns a timing in which the effects start with a press on `trigger`. */
function startedBy(trigger: GraphicObjectBase, timing: CSlideTiming | undefined): CSlideTiming {
  const effects = sequencesOf(timing?.root).flatMap(list => list.effects)
  const root = rebuildSequences(undefined, [{ trigger: trigger.id, effects }])
  return new CSlideTiming(new CTimingTree({ tnLst: renumber([root]).nodes }))
}

/**
 * Size and height on the slide are fixed, so callers keep shapes apart through `x` alone. At 30,
 * 130 and 230, with a width of 60, gaps of 40 remain.
 */
function addShape(slide: Slide, preset: string, x: number, text: string): GraphicObjectBase {
  const shape = createShape(preset, { x, y: 75, width: 60, height: 50 }, { theme: slide.theme })
  addDrawing(slide, shape)
  write(shape, text)
  return shape
}

/** Creates a presentation whose drawings appear, move and disappear. */
export function createAnimatedPresentation(editor?: PresentationEditor): CPresentation {
  // Both wrappers enclose the whole construction, so that none of its steps gets into the undo
  // history.
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const talk = new PresentationWriter(editor)
      const { title, obj, titleOnly } = SlideLayoutType
      const animate = (slide: Slide, timing: CSlideTiming | undefined): void => pageFields.timing.set(slide, timing)

      const first = talk.add(title, ['Things that move', 'Tap, and the next one comes'])
      const letters = new CIterate({ type: IterateType.lt, tmPct: 10_000 })
      animate(
        first,
        timingOf([
          {
            drawing: first.drawings[0],
            presetClass: entr,
            id: 2,
            subtype: 1,
            start: 'afterPrevious',
            // With `iterate`, the effect runs through the title letter by letter instead of moving
            // it as a whole.
            change: effect => changeProps(effect, props => (props.iterate = letters)),
          },
          { drawing: first.drawings[1], presetClass: entr, id: 10 },
        ]),
      )

      const lines = ['First the roses', 'Then the beds', 'Then a cup of tea']
      const list = talk.add(obj, ['Line by line', lines.join('\n')])
      // The position of a string in `lines` serves as the index of its line in the drawing, as the
      // strings were joined in the same order. The effects keep the default start, so three
      // presses bring the three lines.
      animate(
        list,
        timingOf(lines.map((_, line) => ({ drawing: list.drawings[1], presetClass: entr, id: 2, subtype: 8, line }))),
      )

      const moving = talk.add(titleOnly, ['Come, turn, move and go'])
      const star = addShape(moving, 'star5', 30, 'A')
      const circle = addShape(moving, 'ellipse', 130, 'B')
      const box = addShape(moving, 'roundRect', 230, 'C')
      // Three presses play all six effects, because only three entries keep the default start. The
      // first press brings the star and, with a delay of 300, the circle. The second stresses star
      // and box together. The third moves the circle along its path, and then the box leaves.
      animate(
        moving,
        timingOf([
          { drawing: star, presetClass: entr, id: 21, subtype: 4 },
          { drawing: circle, presetClass: entr, id: 23, subtype: 16, start: 'withPrevious', delay: 300 },
          { drawing: star, presetClass: emph, id: 8 },
          { drawing: box, presetClass: emph, id: 1, start: 'withPrevious' },
          { drawing: circle, presetClass: path, id: 42 },
          { drawing: box, presetClass: exit, id: 5, subtype: 10, start: 'afterPrevious' },
        ]),
      )

      const quiz = talk.add(titleOnly, ['Which tree keeps its needles?'])
      const question = addShape(quiz, 'roundRect', 60, 'Show me')
      const answer = addShape(quiz, 'ellipse', 180, 'The pine')
      // The answer is the only drawing with an effect here. The question has none and just serves
      // as the trigger.
      animate(quiz, startedBy(question, timingOf([{ drawing: answer, presetClass: entr, id: 22, subtype: 8 }])))
      return talk.presentation
    }),
  )
}
