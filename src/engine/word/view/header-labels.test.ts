/*
 * Checks the labels beside header and footer lines by drawing pages on a canvas that records
 * labels instead of painting them. One document passes through body editing, header editing, a
 * different first page, a second section and read-only mode. Each step builds on the state left by
 * the one before, so their order matters.
 */
import { beforeEach, expect, test } from 'vitest'
import { createCanvas } from '@napi-rs/canvas'
import { installTestFonts } from '../../../../test/fonts'
import { c_oZylRestrictionType } from '../../common/base/constants/restriction-type'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { LabelBox } from '../../common/graphics/renderer-base'
import { typeTextIn } from '../blocks/container-typing'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import '../editor/registrations'
import { WordEditor } from '../editor/word-editor'
import { finishLayout } from '../layout/layout-slices'
import { drawDocumentPage } from '../layout/page-drawing'

beforeEach(() => installTestFonts())

/**
 * Turns a label into one string, such as "Same as Previous above on the right", so that an
 * expectation covers its words, its side of the line and its alignment together.
 */
class LabelledCanvas extends CanvasGraphics {
  readonly labels: string[] = []

  override drawLabelBox({ text, below, fromRight }: Readonly<LabelBox>): void {
    this.labels.push(`${text} ${below ? 'below' : 'above'}${fromRight ? ' on the right' : ''}`)
  }
}

/** Returns the labels beside the lines of headers and footers on a page. */
function labelsOf({ document }: WordEditor, page: number): readonly string[] {
  // One pixel stands for one millimetre here, because the size is 210 by 297 in both units.
  const context = createCanvas(210, 297).getContext('2d') as unknown as CanvasRenderingContext2D
  const canvas = new LabelledCanvas(context, { width: 210, height: 297, widthMm: 210, heightMm: 297 })
  drawDocumentPage(document, page, canvas)
  return canvas.labels
}

test('while headers are edited, each page has labels that say which headers and footers it shows', () => {
  const editor = new WordEditor()
  const { document } = editor
  typeTextIn(document, 'Text')
  finishLayout(document)
  expect(labelsOf(editor, 0)).toEqual([])
  enterHeaderFooter(document, 0, 'header')
  expect(labelsOf(editor, 0)).toEqual(['Header below', 'Footer above'])
  editor.HeadersAndFooters_DifferentFirstPage(true)
  expect(labelsOf(editor, 0)).toEqual(['First Page Header below', 'First Page Footer above'])
  // The cursor has to be in the body again, so that the section break is added there and not in
  // the header.
  leaveToBody(document)
  editor.zyl_addSectionBreak('nextPage')
  enterHeaderFooter(document, 1, 'footer')
  expect(labelsOf(editor, 1)).toContain('Same as Previous above on the right')
  // The pattern is bound only to the end of the label, so words before "Header", such as "First
  // Page", are accepted too.
  expect(labelsOf(editor, 1)[0]).toMatch(/Header -Section 2- below$/)
  // Who only reads can select the words of a footer, but doesn't edit it.
  editor.zyl_setRestriction(c_oZylRestrictionType.View)
  expect(labelsOf(editor, 1)).toEqual([])
})
