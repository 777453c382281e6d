/** Rows that insert breaks, page numbers or notes with one tap. */
import { observer } from 'mobx-react-lite'
import type { HeaderFooterKind } from '../../../../../../engine/word/document/commands/header-footer-commands'
import type { WordEditor } from '../../../../../../engine/word/editor/word-editor'
import type { SectionType } from '../../../../../../engine/word/sections/section-settings'
import { BreakKind } from '../../../../../../engine/word/text/item-contract'
import { Jc } from '../../../../../../engine/word/text/props/paragraph-props'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { wordEditorOf } from '../../controller/word-document'
import { storeSelectionFormat } from '../../../../common/mobile/view/text/selection-format'

/**
 * The title serves twice: with the prefix `Add.` it is the translation key, and on its own it is
 * the React key of the row. It therefore has to be unique within a list.
 */
interface Insertion {
  readonly title: string
  /** Whether this can be inserted at the cursor. Missing if it can be inserted everywhere. */
  readonly canInsert?: () => boolean
  /**
   * Gets the editor that is looked up at the moment of the tap, so these constant lists hold no
   * editor of their own.
   */
  readonly run: (editor: WordEditor) => void
}

/**
 * Only an explicit `false` counts as outside the main text. Without a selection format the result
 * is true, so the rows stay enabled. The store is read inside the function, which lets an observer
 * that calls it while rendering follow the cursor.
 */
const isInMainText = () => storeSelectionFormat.format?.isInMainText !== false
/** Whether a page break has an effect at the cursor. Elsewhere it would only end its line. */
const canBreakPage = () => isInMainText() && !storeSelectionFormat.format?.table

const breaks: readonly Insertion[] = [
  { title: 'textPageBreak', canInsert: canBreakPage, run: editor => editor.zyl_addBreak(BreakKind.Page) },
  { title: 'textColumnBreak', canInsert: canBreakPage, run: editor => editor.zyl_addBreak(BreakKind.Column) },
  { title: 'textLineBreak', run: editor => editor.zyl_addBreak(BreakKind.Line) },
]

const sectionBreak = (title: string, type: SectionType): Insertion => ({
  title,
  run: editor => editor.zyl_addSectionBreak(type),
})

const sectionBreaks: readonly Insertion[] = [
  sectionBreak('textNextPage', 'nextPage'),
  sectionBreak('textContinuousPage', 'continuous'),
  sectionBreak('textEvenPage', 'evenPage'),
  sectionBreak('textOddPage', 'oddPage'),
]

/**
 * `kind` selects the header or the footer, and `alignment` the place within it. The six fixed
 * positions differ in nothing else.
 */
const pageNumber = (title: string, kind: HeaderFooterKind, alignment: Jc): Insertion => ({
  title,
  run: editor => editor.zyl_addPageNumber(kind, alignment),
})

const pageNumbers: readonly Insertion[] = [
  pageNumber('textTopLeft', 'header', Jc.Left),
  pageNumber('textTopCenter', 'header', Jc.Center),
  pageNumber('textTopRight', 'header', Jc.Right),
  pageNumber('textBottomLeft', 'footer', Jc.Left),
  pageNumber('textBottomCenter', 'footer', Jc.Center),
  pageNumber('textBottomRight', 'footer', Jc.Right),
  { title: 'textAtCursor', run: editor => void editor.zyl_addPageNumberAtCursor() },
]

const notes: readonly Insertion[] = [
  { title: 'textFootnote', canInsert: isInMainText, run: editor => editor.zyl_addFootnote() },
  { title: 'textEndnote', canInsert: isInMainText, run: editor => editor.zyl_addEndnote() },
]

interface InsertionsProps {
  readonly insertions: readonly Insertion[]
}

/**
 * Calls `canInsert` while rendering, so it must be an observer for rows to switch on and off as
 * the cursor moves. It returns bare rows, which lets `BreakRows` put another row into the same
 * group.
 */
const InsertionRows = observer(function InsertionRows({ insertions }: InsertionsProps) {
  const services = useServices()
  // The panel closes before the insertion runs. Without an editor the tap still closes the panel
  // and inserts nothing.
  const insert = ({ run }: Insertion) => {
    services.mainPanels.closeOptions('add')
    const editor = wordEditorOf(services)
    if (editor) run(editor)
  }
  // A missing `canInsert` yields undefined, which isn't `false`, so that row is enabled.
  return insertions.map(insertion => (
    <Row
      key={insertion.title}
      title={services.translation.t(`Add.${insertion.title}`)}
      isDisabled={insertion.canInsert?.() === false}
      onClick={() => insert(insertion)}
    />
  ))
})

interface InsertionPageRowProps extends InsertionsProps {
  readonly title: string
  readonly isDisabled?: boolean
}

/** Row that opens a page with things to insert. */
function InsertionPageRow({ title, isDisabled, insertions }: InsertionPageRowProps) {
  const { translation } = useServices()
  const pages = usePages()
  const caption = translation.t(`Add.${title}`)
  // The opened page has its own observing `InsertionRows`, so its rows keep following the
  // selection without this row.
  const open = () =>
    pages.open(
      <Page title={caption}>
        <Rows>
          <InsertionRows insertions={insertions} />
        </Rows>
      </Page>,
    )
  return <Row title={caption} isDisabled={isDisabled} opensPage onClick={open} />
}

/**
 * Reads the store itself for the section break row, because `InsertionPageRow` doesn't observe
 * anything. In a table within the main text, page and column breaks are disabled, while line
 * breaks and the section break page remain available.
 */
export const BreakRows = observer(function BreakRows() {
  const { translation } = useServices()
  return (
    <Rows title={translation.t('Add.textBreak')}>
      <InsertionRows insertions={breaks} />
      <InsertionPageRow title="textSectionBreak" isDisabled={!isInMainText()} insertions={sectionBreaks} />
    </Rows>
  )
})

export const PageNumberRow = () => <InsertionPageRow title="textPageNumber" insertions={pageNumbers} />

/**
 * Needs no observer, since the conditions of the notes are evaluated within `InsertionRows`.
 */
export function NoteRows() {
  const { translation } = useServices()
  return (
    <Rows title={translation.t('Add.textNotes')}>
      <InsertionRows insertions={notes} />
    </Rows>
  )
}
