import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { changeBytes } from '../../common/base/history/sent-changes'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readPptyFile, writePptyFile } from '../../common/binary/slide/ppty-file'
import { standardPalette } from '../../common/drawing/format/interface-colors'
import { zyl_CFillSolid, zyl_CShapeFill } from '../../common/drawing/control/interface-records'
import { c_oZylFill } from '../../common/base/constants/drawing-codes'
import { selectPages } from '../model/current-page'
import { CPresentation } from '../model/presentation'
import { removePresentationSelection } from '../model/selection-states'
import type { PresentationEditor } from './presentation-editor'
import './registrations'
import { describeSlides, editorWithSlides } from './slides.test-model'

type Tap = (editor: PresentationEditor, random: Random) => unknown

const fill = (random: Random): zyl_CShapeFill =>
  Object.assign(new zyl_CShapeFill(), {
    type: c_oZylFill.FILL_TYPE_SOLID,
    fill: Object.assign(new zyl_CFillSolid(), { color: standardPalette()[random.below(10)] }),
  })

const taps: Readonly<Record<string, Tap>> = {
  goTo: (editor, random) => editor.zyl_goToSlide(random.below(12)),
  select: ({ presentation }, random) =>
    selectPages(
      presentation,
      presentation.pages.filter(() => random.below(3) === 0),
    ),
  deselect: ({ presentation }) => removePresentationSelection(presentation),
  masters: (editor, random) => editor.zyl_setMasterView(random.below(3) === 0),

  add: (editor, random) => editor.AddSlide(random.below(2) === 0 ? undefined : random.below(10)),
  duplicate: editor => editor.zyl_duplicateSlides(),
  remove: editor => editor.zyl_removeSlides(),
  move: (editor, random) => editor.zyl_moveSlides(random.below(2) === 0 ? 'up' : 'down'),
  layout: (editor, random) => editor.zyl_setSlideLayout(random.below(9)),
  addLayout: editor => editor.zyl_addLayout(),
  preserve: (editor, random) => editor.zyl_setMastersPreserve(random.below(2) === 0),
  theme: (editor, random) => editor.zyl_setTheme(random.below(10) - 2),
  colors: (editor, random) => editor.zyl_setColorScheme(random.below(8)),
  size: (editor, random) => editor.zyl_setSlideSize(100 + random.below(300), 100 + random.below(200)),
  background: (editor, random) => editor.zyl_setSlideBackground(random.below(3) === 0 ? undefined : fill(random)),
  backgrounds: editor => editor.zyl_applyBackgroundToAll(),
  transition: (editor, random) => editor.zyl_setSlideTransition({ type: 1, duration: random.below(3) * 500 }),
  transitions: editor => editor.zyl_applyTransitionToAll(),
  footer: (editor, random) =>
    editor.zyl_setHeaderFooter(
      {
        hasSlideNumber: random.below(2) === 0,
        footer: random.below(2) === 0 ? 'below' : undefined,
        dateTime: random.below(2) === 0 ? { type: 'datetime3' } : undefined,
      },
      random.below(2) === 0,
    ),
}

function fileOf(presentation: CPresentation): string {
  presentation.coreProps.props = presentation.coreProps.props.copy().clear().share()
  return Buffer.from(writePptyFile(presentation)).toString('latin1')
}

test.each(Array.from({ length: 12 }, (_, seed) => seed))(
  'seed %i: what users do can be undone, redone, sent and saved',
  async seed => {
    const start = async (): Promise<PresentationEditor> => {
      resetEngine()
      installTestFonts('gg')
      platform.now = () => 1_700_000_000_123
      return editorWithSlides(['One', 'text'], ['Two', 'more'], ['Three', ''])
    }
    const editor = await start()
    const { presentation, history } = editor
    editor.zyl_registerCallback('zyl_onRemoveUnpreserveMasters', answer => answer(true))
    const random = new Random(seed)
    const states = new Map([[history.currentState, fileOf(presentation)]])
    const done: string[] = []
    const check = (): void => {
      const known = states.get(history.currentState)
      expect(known === undefined || known === fileOf(presentation), done.join()).toBe(true)
      const { pages, currentPage, currentIndex } = presentation
      expect(pages[currentIndex], done.join()).toBe(currentPage)
    }
    const undoAll = (): void => {
      while (history.canUndo()) {
        editor.zyl_undo()
        check()
      }
    }
    const redoAll = (): void => {
      while (history.canRedo()) {
        editor.zyl_redo()
        check()
      }
    }
    const names = Object.keys(taps)
    for (let step = 0; step < 40; step++) {
      const name = names[random.below(names.length)]!
      const { index } = history
      done.push(name)
      await taps[name]!(editor, random)
      expect(history.index - index, done.join()).toBeLessThanOrEqual(1)
      if (random.below(9) === 0 && history.canUndo()) editor.zyl_undo()
      check()
      states.set(history.currentState, fileOf(presentation))
    }
    redoAll()
    undoAll()
    redoAll()

    const written = fileOf(presentation)
    const reopened = new CPresentation()
    readPptyFile(Buffer.from(written, 'latin1'), reopened)
    expect(describeSlides(reopened)).toEqual(describeSlides(presentation))
    expect(fileOf(reopened) === written, done.join()).toBe(true)

    const sent = changeBytes(history)
    const shown = (of: CPresentation): string[] => {
      for (const slide of of.slides) slide.layOut()
      return describeSlides(of)
    }
    const described = shown(presentation)
    const other = await start()
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(shown(other.presentation), done.join()).toEqual(described)
  },
)
