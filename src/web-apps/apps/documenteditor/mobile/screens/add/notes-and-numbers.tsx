import type { HeaderFooterKind } from '../../../../../../engine/word/document/commands/header-footer-commands'
import type { WordEditor } from '../../../../../../engine/word/editor/word-editor'
import type { SectionType } from '../../../../../../engine/word/sections/section-settings'
import { Jc } from '../../../../../../engine/word/text/props/paragraph-props'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { wordEditorOf } from '../../controller/word-document'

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

/** Rows that insert something at once. */
function InsertionRows({ title, insertions }: { readonly title?: string; readonly insertions: readonly Insertion[] }) {
  const services = useServices()
  const insert = ({ run }: Insertion) => {
    services.mainPanels.closeOptions('add')
    const editor = wordEditorOf(services)
    if (editor) run(editor)
  }
  const rows = insertions.map(insertion => (
    <Row
      key={insertion.title}
      title={services.translation.t(`Add.${insertion.title}`)}
      onClick={() => insert(insertion)}
    />
  ))
  return title === undefined ? <Rows>{rows}</Rows> : <Rows title={services.translation.t(`Add.${title}`)}>{rows}</Rows>
}

/** Notes, and pages on which the place of a number or the kind of a section break is chosen. */
export function NotesAndNumbers() {
  const services = useServices()
  const pages = usePages()
  const text = (name: string) => services.translation.t(`Add.${name}`)
  const choose = (title: string, insertions: readonly Insertion[]) => () =>
    pages.open(
      <Page title={text(title)}>
        <InsertionRows insertions={insertions} />
      </Page>,
    )
  return (
    <>
      <InsertionRows title="textNotes" insertions={notes} />
      <Rows>
        <Row title={text('textPageNumber')} opensPage onClick={choose('textPageNumber', pageNumbers)} />
        <Row title={text('textSectionBreak')} opensPage onClick={choose('textSectionBreak', sectionBreaks)} />
      </Rows>
    </>
  )
}
