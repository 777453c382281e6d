/*
 * Checks that `TableOnSlide` passes on the table reported for the rulers only while the text of
 * that same table is edited. One table goes on the first slide, and the reported markup stays
 * unchanged while the current slide and the active text change.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { RULER_OBJECT_TYPE_TABLE } from '../../common/rulers/ruler-kinds'
import { getTableMarkup } from '../../word/tables/table-markup'
import '../editor/registrations'
import { editorWithSlides } from '../editor/slides.test-model'
import { createTableFrame } from '../model/commands/slide-tables'
import { addDrawing } from '../model/slide-page'
import type { SlideView } from './slide-view'
import { TableOnSlide } from './table-on-slide'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

test('the rulers only change the table whose text is edited, not one that was edited on another slide', async () => {
  const editor = await editorWithSlides(['A'], ['B'])
  const { presentation } = editor
  const frame = createTableFrame(2, 1, presentation.size)
  addDrawing(presentation.slides[0]!, frame)
  frame.recalculate()
  const table = getTableMarkup(frame.table!, { row: 0, cell: 0 }, 0)!
  // `ruler` reads nothing else of the view. `page` is a getter so that it follows `zyl_goToSlide`.
  const view = {
    ruler: { kind: RULER_OBJECT_TYPE_TABLE, table },
    get page() {
      return presentation.currentPage
    },
  } as SlideView
  editor.drawings!.activeText = frame
  expect(new TableOnSlide(view).ruler?.table).toBe(table)
  editor.zyl_goToSlide(1)
  // The view still reports the first slide's table, so only the check of the edited drawing can
  // give undefined here.
  editor.drawings!.activeText = presentation.slides[1]!.drawings[0]
  expect(new TableOnSlide(view).ruler).toBeUndefined()
})
