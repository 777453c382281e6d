/*
 * Lists the document's headings, indented by level, and moves to the one that the user taps. The
 * outline comes from the engine, and the same objects serve as list values and as the current
 * entry.
 */
import { useMemo } from 'react'
import { useServices } from '../../common/mobile/services/services-context'
import { LongList } from '../../common/mobile/ui/long-list'
import { Page, Pages } from '../../common/mobile/ui/pages'
import { wordEditorOf } from './controller/word-document'

/** The headings of the document; a tap goes there. */
export function NavigationPanel() {
  return (
    <Pages section="Settings">
      <Headings />
    </Pages>
  )
}

/** In layout pixels. */
const levelIndent = 16

function Headings() {
  const services = useServices()
  const { translation, mainPanels } = services
  // The outline is kept between renders, so headings that change while the panel is open don't
  // appear. Without an editor the list is empty.
  const headings = useMemo(() => wordEditorOf(services)?.zyl_getOutline() ?? [], [services])
  const goTo = (id: string) => {
    mainPanels.closeOptions('navigation')
    wordEditorOf(services)?.zyl_goToHeading(id)
  }
  // The indent is the level times 16: level 0 starts at the edge and level 2 at 32 pixels.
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
