/*
 * Builds the rows that insert section breaks, page numbers and notes from constant lists of titles
 * and editor calls. A tap closes the add panel, looks up the current editor and passes it to the
 * `run` function of the chosen entry. Section breaks and page numbers sit on a page of their own
 * behind a leading row, while notes are listed directly. Whether the cursor is in the main text is
 * read from the shared selection format by the exported observers, which pass the result down as
 * `isDisabled`.
 */
import { observer } from 'mobx-react-lite'
import type { HeaderFooterKind } from '../../../../../../engine/word/document/commands/header-footer-commands'
import type { WordEditor } from '../../../../../../engine/word/editor/word-editor'
import type { SectionType } from '../../../../../../engine/word/sections/section-settings'
import { Jc } from '../../../../../../engine/word/text/props/paragraph-props'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { wordEditorOf } from '../../controller/word-document'
import { storeSelectionFormat } from '../../stores/selection-format'

/**
 * An entry carries no condition of its own. Availability is decided for a whole group by whoever
 * renders it.
 */
interface Insertion {
  readonly title: string
  readonly run: (editor: WordEditor) => void
}

const sectionBreak = (title: string, type: SectionType): Insertion => ({
  title,
  run: editor => editor.zyl_addSectionBreak(type),
})

export const sectionBreaks: readonly Insertion[] = [
  sectionBreak('textNextPage', 'nextPage'),
  sectionBreak('textContinuousPage', 'continuous'),
  sectionBreak('textEvenPage', 'evenPage'),
  sectionBreak('textOddPage', 'oddPage'),
]

const pageNumber = (title: string, place: HeaderFooterKind, alignment: Jc): Insertion => ({
  title,
  run: editor => editor.zyl_addPageNumber(place, alignment),
})

export const pageNumbers: readonly Insertion[] = [
  pageNumber('textTopLeft', 'header', Jc.Left),
  pageNumber('textTopCenter', 'header', Jc.Center),
  pageNumber('textTopRight', 'header', Jc.Right),
  pageNumber('textBottomLeft', 'footer', Jc.Left),
  pageNumber('textBottomCenter', 'footer', Jc.Center),
  pageNumber('textBottomRight', 'footer', Jc.Right),
  { title: 'textAtCursor', run: editor => void editor.zyl_addPageNumberAtCursor() },
]

const notes: readonly Insertion[] = [
  { title: 'textFootnote', run: editor => editor.zyl_addFootnote() },
  { title: 'textEndnote', run: editor => editor.zyl_addEndnote() },
]

/**
 * `title` is a translation key without its `Add.` prefix, not a finished text.
 */
interface InsertionRowsProps {
  readonly title?: string
  readonly isDisabled?: boolean
  readonly insertions: readonly Insertion[]
}

/** Rows that insert something at once. */
function InsertionRows({ title, isDisabled = false, insertions }: InsertionRowsProps) {
  const services = useServices()
  // The panel is closed first, and that happens even if there is no editor to insert into.
  const insert = ({ run }: Insertion) => {
    services.mainPanels.closeOptions('add')
    const editor = wordEditorOf(services)
    if (editor) run(editor)
  }
  const rows = insertions.map(insertion => (
    <Row
      key={insertion.title}
      title={services.translation.t(`Add.${insertion.title}`)}
      isDisabled={isDisabled}
      onClick={() => insert(insertion)}
    />
  ))
  // On an opened page the title is left out, because the page already shows the caption.
  return title === undefined ? <Rows>{rows}</Rows> : <Rows title={services.translation.t(`Add.${title}`)}>{rows}</Rows>
}

interface InsertionPageRowProps {
  readonly title: string
  readonly isDisabled?: boolean
  readonly insertions: readonly Insertion[]
}

/** Leads to a page with what can be inserted. */
function InsertionPageRow({ title, isDisabled = false, insertions }: InsertionPageRowProps) {
  const { translation } = useServices()
  const pages = usePages()
  const caption = translation.t(`Add.${title}`)
  // `isDisabled` isn't passed on, so the rows of the opened page are enabled. The check applies
  // only to the row that leads there.
  const open = () =>
    pages.open(
      <Page title={caption}>
        <InsertionRows insertions={insertions} />
      </Page>,
    )
  return <Row title={caption} isDisabled={isDisabled} opensPage onClick={open} />
}

/**
 * While there is no selection format the comparison gives false, so the rows are enabled until the
 * format says otherwise.
 */
const isOutsideMainText = () => storeSelectionFormat.format?.isInMainText === false

/**
 * The store has to be read in this observer. `InsertionPageRow` isn't one and would keep an
 * outdated state when the cursor moves.
 */
export const SectionBreakRow = observer(function SectionBreakRow() {
  return <InsertionPageRow title="textSectionBreak" isDisabled={isOutsideMainText()} insertions={sectionBreaks} />
})

export const PageNumberRow = () => <InsertionPageRow title="textPageNumber" insertions={pageNumbers} />

export const NoteRows = observer(function NoteRows() {
  return <InsertionRows title="textNotes" isDisabled={isOutsideMainText()} insertions={notes} />
})
