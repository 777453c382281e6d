/*
 * Lets the user add, visit and remove bookmarks. The engine owns the bookmarks, and the page keeps
 * a copy of their names for drawing. Adding and visiting close the panel, while removing leaves it
 * open and refreshes the copy.
 */
import { useState } from 'react'
import { useServices } from '../../../../common/mobile/services/services-context'
import { IconButton, TextButton } from '../../../../common/mobile/ui/buttons'
import { Page } from '../../../../common/mobile/ui/pages'
import { Row, Rows, TextRow } from '../../../../common/mobile/ui/rows'
import { warn } from '../../../../common/mobile/view/warn'
import { wordEditorOf } from '../../controller/word-document'

/**
 * Page on which the user adds a bookmark for the selected text or the position of the cursor. A tap on an existing
 * bookmark goes to its place.
 */
export function BookmarksPage() {
  const services = useServices()
  const { mainPanels, translation } = services
  const [name, setName] = useState('')
  // Read once on mounting. Later changes reach the list only through setNames.
  const [names, setNames] = useState(() => wordEditorOf(services)?.zyl_getBookmarks() ?? [])
  const text = (key: string) => translation.t(`Add.${key}`)
  const add = () => {
    // Spaces around the name are dropped, so " intro " becomes "intro". The panel closes only if
    // the engine reports success. Otherwise, also when there is no editor, the warning appears and
    // the typed name stays for correction.
    if (wordEditorOf(services)?.zyl_addBookmark(name.trim())) return mainPanels.closeOptions('add')
    void warn(services, text('textWrongName'))
  }
  const goTo = (bookmark: string) => {
    mainPanels.closeOptions('add')
    wordEditorOf(services)?.zyl_goToBookmark(bookmark)
  }
  const remove = (bookmark: string) => {
    wordEditorOf(services)?.zyl_removeBookmark(bookmark)
    // The state is only a copy, so without reading the names again the removed bookmark would stay
    // in the list.
    setNames(wordEditorOf(services)?.zyl_getBookmarks() ?? [])
  }
  return (
    <Page title={text('textBookmark')}>
      <Rows>
        <TextRow title={text('textName')} placeholder={text('textRequired')} value={name} onChange={setName} />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textInsert')} isDisabled={name.trim() === ''} onClick={add} />
      </div>
      {names.length > 0 && (
        <Rows title={text('textBookmarks')}>
          {names.map(bookmark => (
            <Row
              key={bookmark}
              title={bookmark}
              onClick={() => goTo(bookmark)}
              end={
                <IconButton icon="clear" label={`${text('textDelete')} ${bookmark}`} onClick={() => remove(bookmark)} />
              }
            />
          ))}
        </Rows>
      )}
    </Page>
  )
}
