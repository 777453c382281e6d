import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import { startDrawing } from '../../common/drawing/control/commands/drawing-tools'
import type { FreePath } from '../../common/drawing/control/tracks/free-path'
import { clearSelection } from '../../common/drawing/control/selection/selection'
import { areDrawingColorsEqual, type CDrawingColor } from '../../common/drawing/format/colors'
import { toInterfaceColor, type zyl_CColor } from '../../common/drawing/format/interface-colors'
import type { PresentationEditor } from '../editor/presentation-editor'
import { changeTiming, currentTiming } from '../model/commands/selected-effects'
import type { PageSize } from '../model/slide-page'
import { CColorAnimation } from '../model/timing/behaviours'
import { changeEffects, moveEffects, numberOf } from '../model/timing/effect-edits'
import {
  delayOf,
  durationOf,
  repeatOf,
  setEffectDuration,
  startOf,
  withDelay,
  withRepeat,
  withStart,
  type EffectStart,
} from '../model/timing/effect-properties'
import { addPresetEffects } from '../model/timing/preset-effects'
import { ownPath } from '../model/timing/presets/motion-paths'
import type { Preset } from '../model/timing/presets/preset-table'
import type { TimeNode } from '../model/timing/time-node-props'
import { PresetClass } from '../model/timing/timing-codes'
import { childrenOf } from '../model/timing/tree-walks'
import { playEffects } from './effect-preview'

/** Properties that the selected effects have in common. Those that differ are missing. Times are in ms. */
export interface EffectFields {
  readonly start?: EffectStart
  readonly delay?: number
  readonly duration?: number
  /** Number of repetitions in thousandths, or a value of `RepeatUntil`. */
  readonly repeat?: number
}

export interface ShownEffects extends EffectFields {
  /** Colour that the drawing changes to. */
  readonly color?: zyl_CColor
}

interface AddOptions {
  readonly replaces?: boolean
  /** Whether the effects are played immediately. */
  readonly preview?: boolean
}

/** Tools with which the user draws a custom path, by the subtype of the effect. */
const pathTools: ReadonlyMap<number, string> = new Map([
  [1, 'polyline1'],
  [2, 'polyline2'],
])
const curveTool = 'spline'

/**
 * Adds an effect to the drawings of the selected effects, or to the selected drawings if no effect is selected. With
 * `replaces`, it replaces the selected effects instead. The user first draws the line of a custom path, unless `option`
 * contains it.
 */
export function addAnimation(editor: PresentationEditor, preset: Preset, options: AddOptions = {}): void {
  const { presentation, drawings: controller } = editor
  const { presetClass, id, subtype, option } = preset
  const slide = presentation.currentSlide
  // Notes have no effects.
  if (!controller || !slide || presentation.editedPage !== slide) return
  if (presetClass === PresetClass.path && id === ownPath && option === undefined) {
    const receive = (line: FreePath): void =>
      addAnimation(editor, { ...preset, option: pathOf(line, slide.size) }, options)
    startDrawing(controller, pathTools.get(subtype) ?? curveTool, { keepsSelection: true, receive })
    return
  }
  const { replaces = false, preview = false } = options
  const selected = presentation.currentDrawings?.selectedEffects ?? new Set<number>()
  const drawings = controller.selectedDrawings.map(drawing => drawing.id)
  const isChanged = changeTiming(presentation, () =>
    addPresetEffects(currentTiming(presentation), preset, { selected, drawings, replaces }),
  )
  if (!isChanged || !preview || !editor.page) return
  selectEffects(controller, editor, presentation.currentDrawings?.selectedEffects ?? selected)
  playEffects(editor.page)
}

/** Selects effects and deselects all drawings, because only one kind can be selected. */
export function selectEffects(
  controller: GraphicObjectsController,
  { presentation }: PresentationEditor,
  effects: ReadonlySet<number>,
): void {
  clearSelection(controller)
  const { currentDrawings } = presentation
  if (!currentDrawings) return
  currentDrawings.selectedEffects = effects
  currentDrawings.selectionChanged()
  controller.redrawOverlay()
}

/**
 * Returns a drawn line as a motion path, such as "M 0 0 L 0.5 0 E". Its points are relative to the start, as fractions
 * of the slide.
 */
function pathOf({ start, segments }: FreePath, { width, height }: PageSize): string {
  const digits = 5
  const toText = ({ x, y }: FreePath['start']): string =>
    [(x - start.x) / width, (y - start.y) / height].map(share => Number(share.toFixed(digits))).join(' ')
  const steps = segments.map(({ control1, control2, end }) =>
    control1 && control2 ? `C ${toText(control1)} ${toText(control2)} ${toText(end)}` : `L ${toText(end)}`,
  )
  return ['M 0 0', ...steps, 'E'].join(' ')
}

const common = <Value>(values: readonly Value[]): Value | undefined =>
  values.every(value => value === values[0]) ? values[0] : undefined

/** Returns the colour that an effect changes to. Returns undefined if there is none, or more than one. */
function effectColor(effect: TimeNode): Readonly<CDrawingColor> | undefined {
  const [first, ...others] = childrenOf(effect).flatMap(node => (node instanceof CColorAnimation ? node.to : []))
  return first?.hasAny() && others.every(color => color.isEqual(first)) ? first : undefined
}

/** Returns the common properties of the selected effects, or undefined if no effect is selected. */
export function getAnimation({ presentation }: PresentationEditor): ShownEffects | undefined {
  const selected = presentation.currentDrawings?.selectedEffects
  const effects = currentTiming(presentation)?.effects.filter(effect => selected?.has(numberOf(effect))) ?? []
  if (effects.length === 0) return undefined
  const colors = effects.map(effectColor)
  const color = colors.every(other => areDrawingColorsEqual(other, colors[0])) ? colors[0] : undefined
  const fields = {
    color: color && toInterfaceColor(color, presentation.currentSlide?.colorContext),
    start: common(effects.map(startOf)),
    delay: common(effects.map(delayOf)),
    duration: common(effects.map(durationOf)),
    repeat: common(effects.map(repeatOf)),
  }
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))
}

/** Changes the selected effects. Missing fields leave them as they are. */
export function setAnimation({ presentation }: PresentationEditor, fields: EffectFields): void {
  const { start, delay, duration, repeat } = fields
  const timing = currentTiming(presentation)
  const selected = presentation.currentDrawings?.selectedEffects
  if (!timing || !selected?.size) return
  changeTiming(presentation, () =>
    changeEffects(timing, selected, effect => {
      let changed = start === undefined ? effect : withStart(effect, start)
      if (delay !== undefined) changed = withDelay(changed, delay)
      if (duration !== undefined) changed = setEffectDuration(changed, duration)
      return repeat === undefined ? changed : withRepeat(changed, repeat)
    }),
  )
}

export function moveAnimation({ presentation }: PresentationEditor, where: 'earlier' | 'later'): void {
  const timing = currentTiming(presentation)
  const selected = presentation.currentDrawings?.selectedEffects
  if (timing && selected?.size) changeTiming(presentation, () => moveEffects(timing, selected, where))
}
