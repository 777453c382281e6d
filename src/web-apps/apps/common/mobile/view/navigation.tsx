import { useMemo } from 'react'
import type { OutlineEntry } from '../../../../../engine/word/editor/selection-commands'
import { hasCommands } from '../services/has-commands'
import { useServices } from '../services/services-context'
import { LongList } from '../ui/long-list'
import { Page, Pages } from '../ui/pages'

/** Commands of editors whose documents have headings or contents. */
interface OutlinedEditor {
  zyl_getOutline(): readonly OutlineEntry[]
  zyl_goToHeading(id: string): void
}

/** Panel with the headings of the document. A tap on a heading goes to its place in the document. */
export function NavigationPanel() {
  return (
    <Pages section="Settings">
      <Headings />
    </Pages>
  )
}

/** Indent of each heading level, in layout pixels. */
const levelIndent = 16

function Headings() {
  const { translation, mainPanels, editorApi } = useServices()
  const editor = editorApi.get()
  const outlined = hasCommands<OutlinedEditor>(editor, 'zyl_getOutline', 'zyl_goToHeading') ? editor : undefined
  const headings = useMemo(() => outlined?.zyl_getOutline() ?? [], [outlined])
  const goTo = (id: string) => {
    mainPanels.closeOptions('navigation')
    outlined?.zyl_goToHeading(id)
  }
  return (
    <Page title={translation.t('Settings.textHeadings')}>
      {headings.length === 0 ? (
        <p className="empty-page">{translation.t('Settings.textNoHeadings')}</p>
      ) : (
        <LongList
          items={headings.map(heading => ({ caption: heading.text, value: heading }))}
          current={headings.find(({ isCurrent }) => isCurrent)}
          draw={({ text, level }) => <span style={{ marginInlineStart: level * levelIndent }}>{text}</span>}
          onChoose={({ id }) => goTo(id)}
        />
      )}
    </Page>
  )
}
