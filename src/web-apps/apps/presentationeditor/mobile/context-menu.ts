/*
 * Decides which context menu rows a presentation offers. Three sets of rows cover thumbnails, a
 * slide with nothing selected, and selected content or text; the controller picks one from the
 * focus and the selection. Each row then has its own isOffered check before it appears and a run
 * function that acts on the editor.
 */
import { openLink } from '../../../../engine/common/base/links'
import type { PresentationEditor } from '../../../../engine/slide/editor/presentation-editor'
import {
  clipboardRows,
  editRow,
  type MenuRow,
  type MenuRows,
  tableRows,
  TextMenu,
  textRows,
} from '../../common/mobile/view/text/text-menu'
import { presentationOf } from './controller/presentation'

/**
 * Makes a row that changes the presentation and is offered only while there is a current slide.
 */
const slideRow = (text: string, run: MenuRow<PresentationEditor>['run']): MenuRow<PresentationEditor> => ({
  text,
  changes: true,
  isOffered: (_format, editor) => editor.presentation.currentSlide !== undefined,
  run,
})

/**
 * The later isOffered replaces the one from slideRow, so a new slide can be added even when the
 * presentation has no slides.
 */
const slideRows: MenuRows<PresentationEditor> = {
  newslide: { ...slideRow('menuNewSlide', editor => editor.AddSlide()), isOffered: () => true },
  duplicateslide: slideRow('menuDuplicateSlide', editor => editor.zyl_duplicateSlides()),
  deleteslide: slideRow('menuDeleteSlide', editor => editor.zyl_removeSlides()),
}

const rowsOnThumbnail: MenuRows<PresentationEditor> = { ...clipboardRows, ...slideRows }

/**
 * The edit row gets its own condition here: a current slide is enough, although nothing is
 * selected.
 */
const rowsOnEmptySlide: MenuRows<PresentationEditor> = {
  paste: clipboardRows.paste,
  ...slideRows,
  edit: { ...editRow, isOffered: (_format, editor) => editor.presentation.currentSlide !== undefined },
}

/**
 * Later entries win when keys are equal, so openlink must stay after textRows to take precedence
 * over a row of that name.
 */
const rowsOnContent: MenuRows<PresentationEditor> = {
  ...textRows,
  /** Drawings can have links, too. */
  openlink: {
    text: 'menuOpenLink',
    isOffered: (_format, editor) => editor.zyl_getLink() !== undefined,
    run: editor => void openLink(editor.zyl_getLink()?.address ?? ''),
  },
  ...tableRows,
}

/** Context menu for the touched place on a slide or for a thumbnail. */
export class SlideContextMenuController extends TextMenu<PresentationEditor> {
  protected override get editor(): PresentationEditor | undefined {
    return presentationOf(this.services)
  }

  /**
   * Focus is checked first, because thumbnails have their own rows whatever is selected on the
   * slide. A text format counts as content too, so a cursor in text gets the text rows even if
   * there is nothing to copy.
   */
  protected override rowsFor(editor: PresentationEditor): MenuRows<PresentationEditor> {
    if (editor.presentation.focus === 'thumbnails') return rowsOnThumbnail
    const hasContent = editor.canCopy() || editor.zyl_getSelectionFormat() !== undefined
    return hasContent ? rowsOnContent : rowsOnEmptySlide
  }
}
