/*
 * Checks that effects keep their drawings, paragraphs and motion paths while slides are edited,
 * copied, saved and undone. Effects get into a slide in two ways: through editor commands, which
 * act on the selection, or through a timing that addPresetEffects builds and an action sets on the
 * slide. The tests then read the timing from the slide again after each step. Undo is checked by
 * comparing whole files, timings, or the number and start of the effects.
 */
import { beforeEach, expect, test } from 'vitest'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readPptyFile, writePptyFile } from '../../common/binary/slide/ppty-file'
import type { DrawingPointer } from '../../common/drawing/control/gestures/pointer-state'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { runScript } from '../../common/scripting/run-script'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { addElement, removeElements } from '../../word/blocks/container-content'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { insertContentItems, detachContentItems } from '../../word/text/paragraph/paragraph-content'
import { textParagraph } from '../../word/text/paragraph/paragraph.test-model'
import { hitDistances } from '../../common/drawing/geometry/hit-distances'
import { currentTiming } from '../model/commands/selected-effects'
import { numberOf, withSequences } from '../model/timing/effect-edits'
import { startOf } from '../model/timing/effect-properties'
import { CShapeTarget, CTextTarget } from '../model/timing/time-node-props'
import { PresetClass, TextRangeKind } from '../model/timing/timing-codes'
import { pageFields } from '../model/page-props'
import { CPresentation } from '../model/presentation'
import { SlideAction } from '../model/slide-dfh'
import { copySlide } from '../model/slide-copy'
import { addPresetEffects } from '../model/timing/preset-effects'
import { presetTable } from '../model/timing/presets/preset-table'
import type { CSlideTiming } from '../model/timing/timing-tree'
import { changeTargets, drawingOfEffect, propsOf } from '../model/timing/tree-walks'
import { selectEffects } from '../animation/effect-commands'
import { showEffectMarks } from '../animation/effect-labels'
import type { PresentationEditor } from './presentation-editor'
import './registrations'
import { editorWithSlides } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  // A constant clock gives the same time in each run to code that asks platform.now.
  platform.now = () => 0
})

/** Returns the file of a presentation without the properties that change with each save. */
function fileOf(presentation: CPresentation): Uint8Array<ArrayBuffer> {
  // Changes the given presentation too: it gets a cleared copy of its core properties. Copying
  // first leaves the old properties object as it was.
  presentation.coreProps.props = presentation.coreProps.props.copy().clear().share()
  return writePptyFile(presentation)
}

test('each preset effect is saved and read, undo restores the same file, and copied slides animate their own drawings', async () => {
  const { presentation, history } = await editorWithSlides(['Title', 'Text'])
  const slide = presentation.slides[0]!
  const drawings = slide.drawings.slice(0, 2)
  const before = fileOf(presentation)
  for (const [presetClass, presets] of presetTable) {
    let timing: CSlideTiming | undefined
    for (const id of presets.keys()) {
      const addition = { selected: new Set<number>(), drawings: drawings.map(drawing => drawing.id) }
      // Each call continues with the timing of the call before, so all presets of a class are
      // saved, copied and undone together.
      timing = addPresetEffects(timing, { presetClass, id, subtype: 8 }, addition).timing
    }
    presentation.runAction(SlideAction.Unnamed, () => pageFields.timing.set(slide, timing))
    const file = fileOf(presentation)
    const other = new CPresentation()
    readPptyFile(file, other)
    const read = other.slides[0]!
    // Effects refer to drawings by id, and the read slide has ids of its own. The map leads from
    // those to the original drawings at the same index, so that the timings can be compared.
    const names = new Map(read.drawings.map((drawing, i) => [drawing.id, slide.drawings[i]!]))
    expect(read.props.timing?.copy(names).isEqual(timing!)).toBe(true)
    expect(fileOf(other)).toEqual(file)
    const copy = copySlide(slide)
    const copied = (copy.props.timing as CSlideTiming).effects.map(effect => drawingOfEffect(effect)?.spid)
    // A Set keeps the order of first use, so the copied effects must refer to the copied title
    // first, then to the copied text, and to nothing else.
    expect([...new Set(copied)]).toEqual(copy.drawings.slice(0, 2).map(drawing => drawing.id))
    history.undo()
    expect(fileOf(presentation)).toEqual(before)
    history.redo()
    expect(fileOf(presentation)).toEqual(file)
    // Leaves the slide without a timing again, because the next class is compared with the same
    // `before`.
    history.undo()
  }
})

test('removing a drawing removes its effects, and undo restores both', async () => {
  const editor = await editorWithSlides(['Title', 'Text'])
  const { presentation, history } = editor
  const slide = presentation.slides[0]!
  const [title, text] = slide.drawings
  const fade = { presetClass: 1, id: 10, subtype: 0 }
  const { timing } = addPresetEffects(undefined, fade, { selected: new Set(), drawings: [title!.id, text!.id] })
  presentation.runAction(SlideAction.Unnamed, () => pageFields.timing.set(slide, timing))
  selectDrawing(editor.drawings!, text!, 0)
  editor.zyl_removeSelectedDrawings()
  const effects = () => (slide.props.timing as CSlideTiming | undefined)?.effects.length
  // There was one effect for each of the two drawings, and the one of the title is left.
  expect(effects()).toBe(1)
  history.undo()
  expect([effects(), slide.props.timing?.isEqual(timing!)]).toEqual([2, true])
})

test('a table that fills an animated placeholder has its effects, also after reopening', async () => {
  const editor = await editorWithSlides(['Title', ''])
  const { presentation } = editor
  const slide = presentation.slides[0]!
  const fade = { presetClass: 1, id: 10, subtype: 0 }
  const { timing } = addPresetEffects(undefined, fade, { selected: new Set(), drawings: [slide.drawings[1]!.id] })
  presentation.runAction(SlideAction.Unnamed, () => pageFields.timing.set(slide, timing))
  editor.zyl_addTable(2, 2)
  const read = new CPresentation()
  readPptyFile(fileOf(presentation), read)
  // Looks up the drawing that the first effect refers to, once on the edited slide and once on the
  // reopened one. If the effect still had the id of the replaced placeholder, no drawing would
  // match and the kind would be undefined.
  const animated = [slide, read.slides[0]!].map(({ props, drawings }) => {
    const { effects } = props.timing as CSlideTiming
    return drawings.find(({ id }) => id === drawingOfEffect(effects[0]!)?.spid)?.kind
  })
  expect(animated).toEqual(['tableFrame', 'tableFrame'])
  // A single undo takes back the table and the new target of the effect.
  editor.zyl_undo()
  expect(slide.props.timing?.isEqual(timing!)).toBe(true)
})

const effectsOf = ({ presentation }: PresentationEditor) =>
  currentTiming(presentation)?.effects.map(effect => `${propsOf(effect).presetID} ${startOf(effect)}`) ?? []

test('adding, changing, moving and removing effects are separate undo steps', async () => {
  const editor = await editorWithSlides(['Title', 'Text'])
  const { presentation, history } = editor
  const [title, text] = presentation.slides[0]!.drawings
  // Each call adds to the selection, so the command below animates both drawings: the first on a
  // click, the second together with it.
  for (const drawing of [title!, text!]) selectDrawing(editor.drawings!, drawing, 0)
  await editor.zyl_addAnimation(PresetClass.entr, 10)
  expect(effectsOf(editor)).toEqual(['10 onClick', '10 withPrevious'])
  // There is no start in the answer, because the two selected effects differ in it. Once both
  // start on a click, it is reported.
  expect(await editor.zyl_getAnimation()).toEqual({ delay: 0, duration: 500, repeat: 1000 })
  // The new effects are selected, so the next effect replaces them.
  await editor.zyl_addAnimation(PresetClass.entr, 22, 8, undefined, true)
  await editor.zyl_setAnimation({ start: 'onClick', duration: 2000 })
  expect(await editor.zyl_getAnimation()).toEqual({ start: 'onClick', delay: 0, duration: 2000, repeat: 1000 })
  expect(effectsOf(editor)).toEqual(['22 onClick', '22 onClick'])
  presentation.currentDrawings!.selectedEffects = new Set([numberOf(currentTiming(presentation)!.effects[1]!)])
  await editor.zyl_addAnimation(PresetClass.emph, 8)
  expect(effectsOf(editor).at(-1)).toBe('8 onClick')
  // The added effect is the selected one, so it moves from the end to between the other two.
  await editor.zyl_moveAnimation('earlier')
  expect(effectsOf(editor)).toEqual(['22 onClick', '8 onClick', '22 onClick'])
  // With the effect selected this way, removing the selection takes away the effect and keeps its
  // drawing.
  selectEffects(editor.drawings!, editor, presentation.currentDrawings!.selectedEffects)
  editor.zyl_removeSelected()
  expect(effectsOf(editor)).toEqual(['22 onClick', '22 onClick'])
  selectDrawing(editor.drawings!, title!, 0)
  await editor.zyl_addAnimation(PresetClass.emph, 1, 0, '#102030')
  expect(await editor.zyl_getAnimation()).toMatchObject({ color: { r: 0x10, g: 0x20, b: 0x30 } })
  // This undo takes back the coloured effect. The six below take back the removal (3 effects), the
  // move (3), the added effect (2), the new start and duration (2), the replacement (2) and the
  // first two effects (0).
  history.undo()
  const counts = Array.from({ length: 6 }, () => {
    history.undo()
    return effectsOf(editor).length
  })
  expect(counts).toEqual([3, 3, 2, 2, 2, 0])
  expect(presentation.slides[0]!.props.timing).toBeUndefined()
})

test('a drawn line becomes the motion path of the selected drawing', async () => {
  const editor = await editorWithSlides(['Title'])
  const { presentation, drawings } = editor
  const slide = presentation.slides[0]!
  selectDrawing(drawings!, slide.drawings[0]!, 0)
  await editor.zyl_addAnimation(PresetClass.path, 0, 2)
  // The drawn line must end up in the effect only, so the number of drawings has to stay the same.
  const count = slide.drawings.length
  const pointer = { isPressed: true, clickCount: 1 } as DrawingPointer
  const { width, height } = slide.size
  drawings!.pointerState.pointerDown(pointer, 0, 0, 0)
  drawings!.pointerState.pointerMove(pointer, width / 2, 0, 0)
  drawings!.pointerState.pointerMove(pointer, width / 2, height / 4, 0)
  drawings!.pointerState.pointerUp(pointer, width / 2, height / 4, 0)
  // Path points are fractions of the slide size, counted from where the line began: width / 2
  // becomes 0.5 and height / 4 becomes 0.25.
  const [effect] = currentTiming(presentation)!.effects
  expect([slide.drawings.length, propsOf(effect).childTnLst?.[0]?.toObject()]).toMatchObject([
    count,
    { path: 'M 0 0 L 0.5 0 L 0.5 0.25 E' },
  ])
})

test('while effects are edited, a motion path can be moved, resized, rotated and removed on the slide', async () => {
  const editor = await editorWithSlides(['Title'])
  const { presentation, drawings, history } = editor
  const slide = presentation.slides[0]!
  const [title] = slide.drawings
  selectDrawing(drawings!, title!, 0)
  await editor.zyl_addAnimation(PresetClass.path, 63)
  const pathOf = () => propsOf(currentTiming(presentation)?.effects[0]).childTnLst?.[0]?.toObject()
  const { width, height } = slide.size
  const { left, right, top, bottom } = title!.bounds
  // The path starts at the centre of the title and runs right for 0.25 of the slide width. Its
  // middle is therefore width / 8 to the right of that centre.
  const [x, y] = [(left + right) / 2 + width / 8, (top + bottom) / 2]
  const pointer = { isPressed: true, clickCount: 1 } as DrawingPointer
  const drag = (fromX = x, fromY = y, toX = x, toY = y + height / 10): void => {
    drawings!.pointerState.pointerDown(pointer, fromX, fromY, 0)
    drawings!.pointerState.pointerMove(pointer, toX, toY, 0)
    drawings!.pointerState.pointerUp(pointer, toX, toY, 0)
  }
  showEffectMarks(presentation, true)
  try {
    drag()
    expect(pathOf()).toMatchObject({ path: 'M 0 0.1 L 0.25 0.1 E' })
    expect(title!.bounds.top).toBe(top)
    history.undo()
    expect(pathOf()).toMatchObject({ path: 'M 0 0 L 0.25 0 E' })
    // A press without movement selects the path. The next drag takes its right end, at x + width /
    // 8, and pulls it by another width / 8, so the end goes from 0.25 to 0.375. The extra 1
    // downwards has no effect on the flat path.
    drag(x, y, x, y)
    drag(x + width / 8, y, x + width / 4, y + 1)
    expect(pathOf()).toMatchObject({ path: 'M 0 0 L 0.375 0 E' })
    history.undo()
    // The rotation handle is above the middle of the path. Dragging it to the right of the middle
    // is a quarter turn clockwise, so the start comes to the top. The middle stays at 0.125, and
    // half the length, width / 8, is now a fraction of the height, rounded to five digits.
    drag(x, y - hitDistances.rotationHandle, x + width / 8, y)
    const half = Number((width / 8 / height).toFixed(5))
    expect(pathOf()).toMatchObject({ path: `M 0.125 ${-half} L 0.125 ${half} E` })
    // Selects the path by a click, so that the removal takes the effect and not the title. Without
    // its last effect the slide has no timing.
    drawings!.pointerState.pointerDown(pointer, x, y, 0)
    drawings!.pointerState.pointerUp(pointer, x, y, 0)
    editor.zyl_removeSelected()
    expect([currentTiming(presentation), slide.drawings.includes(title!)]).toEqual([undefined, true])
  } finally {
    showEffectMarks(presentation, false)
  }
})

test('effects of single paragraphs stay with them while others are typed and removed', async () => {
  const editor = await editorWithSlides(['Title', 'one\ntwo\nthree'])
  const { presentation, history } = editor
  const slide = presentation.slides[0]!
  const text = slide.drawings[1] as Shape
  const addition = { selected: new Set<number>(), drawings: [text.id] }
  let { timing } = addPresetEffects(undefined, { presetClass: 1, id: 10, subtype: 0 }, addition)
  const [effect] = timing!.effects
  // Makes three effects out of one, each for a range that starts and ends at the same paragraph.
  const lineEffects = [0, 1, 2].map(line =>
    changeTargets(effect!, ({ spid }) => {
      return new CShapeTarget({ spid, txEl: new CTextTarget({ kind: TextRangeKind.pRg, st: line, end: line }) })
    }),
  )
  timing = withSequences(timing, [{ effects: lineEffects }], new Set()).timing
  presentation.runAction(SlideAction.Unnamed, () => pageFields.timing.set(slide, timing))
  const lines = () => currentTiming(presentation)?.effects.map(effect => drawingOfEffect(effect)?.txEl?.st)
  // Runs a step as one action, notes which paragraphs have effects, and undoes it, so that each
  // step starts from the same three lines.
  const change = (step: () => void) => {
    presentation.runAction(SlideAction.Unnamed, step)
    const changed = lines()
    history.undo()
    expect(lines()).toEqual([0, 1, 2])
    return changed
  }
  expect(change(() => removeElements(text.textContent!, 0, 1))).toEqual([0, 1])
  const addLine = (index: number) => {
    const line = new CParagraph()
    addElement(text.textContent!, index, line)
    return line
  }
  const fill = (line: CParagraph) => insertContentItems(line, 0, detachContentItems(textParagraph('new'), 0, 1))
  // A line that has text by the end of the action gets an effect of its own, and the effects after
  // it move on by one.
  expect(change(() => fill(addLine(1)))).toEqual([0, 1, 2, 3])
  expect(change(() => fill(addLine(0)))).toEqual([0, 1, 2, 3])
  // An empty line gets no effect, because nobody wants to tap for it.
  let line: CParagraph | undefined
  // This runs without undo, because the same line is filled in a second action.
  presentation.runAction(SlideAction.Unnamed, () => (line = addLine(1)))
  expect(lines()).toEqual([0, 2, 3])
  presentation.runAction(SlideAction.Unnamed, () => fill(line!))
  expect(lines()).toEqual([0, 1, 2, 3])
})

test('drawings lose their own effects when they are grouped, until undo', async () => {
  const editor = await editorWithSlides(['Title'])
  const { presentation, history, drawings } = editor
  for (const preset of ['ellipse', 'rect', 'star5']) {
    editor.AddShapeOnCurrentPage(preset)
    // The new shape is the selected drawing, so each of the three gets one effect.
    await editor.zyl_addAnimation(PresetClass.entr, 10)
  }
  clearSelection(drawings!)
  for (const shape of presentation.slides[0]!.drawings.slice(-2)) selectDrawing(drawings!, shape, 0)
  editor.zyl_groupDrawings()
  // Both grouped shapes lose their effects, and only that of the first shape is left.
  expect(effectsOf(editor).length).toBe(1)
  history.undo()
  expect(effectsOf(editor).length).toBe(3)
})

test('placeholders that a new layout, a footer setting or a script removes lose their effects', async () => {
  const editor = await editorWithSlides(['Title', ''])
  const { presentation, drawings } = editor
  const [slide] = presentation.slides
  // Negative indexes count from the end. Expecting exactly one effect also shows that none is left
  // from the placeholder before.
  const animate = async (index: number): Promise<void> => {
    clearSelection(drawings!)
    selectDrawing(drawings!, slide!.drawings.at(index)!, 0)
    await editor.zyl_addAnimation(PresetClass.entr, 10)
    expect(effectsOf(editor).length).toBe(1)
  }
  await animate(1)
  editor.zyl_setSlideLayout(slide!.master!.layouts.findIndex(({ props }) => props.name === 'Title Only'))
  expect(effectsOf(editor)).toEqual([])
  editor.zyl_setHeaderFooter({ hasSlideNumber: true }, false)
  // The slide number was added last, so it is at index -1.
  await animate(-1)
  editor.zyl_setHeaderFooter({ hasSlideNumber: false }, false)
  expect(effectsOf(editor)).toEqual([])
  await animate(0)
  await realScriptEngine()
  expect(await runScript(editor, 'Api.GetPresentation().GetItem(0).GetItem(0).Remove()')).toMatchObject({ value: true })
  expect(effectsOf(editor)).toEqual([])
  expect(slide!.drawings).toEqual([])
})
