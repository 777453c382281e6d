import { beforeEach, expect, test } from 'vitest'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readPptyFile, writePptyFile } from '../../common/binary/slide/ppty-file'
import { selectDrawing } from '../../common/drawing/control/selection'
import { pageFields } from '../model/page-props'
import { CPresentation } from '../model/presentation'
import { SlideAction } from '../model/slide-dfh'
import { copySlide } from '../model/slide-copy'
import { addPresetEffects } from '../model/timing/effect-edits'
import { presetTable } from '../model/timing/presets/preset-table'
import type { CSlideTiming } from '../model/timing/timing-tree'
import { drawingOfEffect } from '../model/timing/tree-walks'
import './registrations'
import { editorWithSlides } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  platform.now = () => 0
})

/** Without what each save counts up. */
function fileOf(presentation: CPresentation): Uint8Array<ArrayBuffer> {
  presentation.coreProps.props = presentation.coreProps.props.copy().clear().share()
  return writePptyFile(presentation)
}

test('each preset comes back from a file; undo gives the bytes of before; copies are about copies', async () => {
  const { presentation, history } = await editorWithSlides(['Title', 'Text'])
  const slide = presentation.slides[0]!
  const drawings = slide.drawings.slice(0, 2)
  const before = fileOf(presentation)
  for (const [presetClass, presets] of presetTable) {
    let timing: CSlideTiming | undefined
    for (const id of presets.keys()) {
      const given = { selected: new Set<number>(), drawings: drawings.map(drawing => drawing.id) }
      timing = addPresetEffects(timing, { presetClass, id, subtype: 8 }, given).timing
    }
    presentation.runAction(SlideAction.Unnamed, () => pageFields.timing.set(slide, timing))
    const file = fileOf(presentation)
    const other = new CPresentation()
    readPptyFile(file, other)
    const read = other.slides[0]!
    const names = new Map(read.drawings.map((drawing, i) => [drawing.id, slide.drawings[i]!]))
    expect(read.props.timing?.copy(names).isEqual(timing!)).toBe(true)
    expect(fileOf(other)).toEqual(file)
    const copy = copySlide(slide)
    const copied = (copy.props.timing as CSlideTiming).effects.map(effect => drawingOfEffect(effect)?.spid)
    expect([...new Set(copied)]).toEqual(copy.drawings.slice(0, 2).map(drawing => drawing.id))
    history.undo()
    expect(fileOf(presentation)).toEqual(before)
    history.redo()
    expect(fileOf(presentation)).toEqual(file)
    history.undo()
  }
})

test('with a drawing its effects go, and undo brings both back', async () => {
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
  expect(effects()).toBe(1)
  history.undo()
  expect([effects(), slide.props.timing?.isEqual(timing!)]).toEqual([2, true])
})
