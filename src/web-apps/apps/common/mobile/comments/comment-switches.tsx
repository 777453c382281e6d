/*
 * Renders the two settings rows for comments. A change goes first to the settings store, then to
 * local storage, from which the controller restores it when a document is ready, and last to the
 * engine.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../services/services-context'
import { Rows, SwitchRow } from '../ui/rows'
import { commentEditorOf } from './comment-records'
import { SHOWS_COMMENTS, SHOWS_RESOLVED } from './comments-controller'

/** Switches in the settings that show or hide comments and resolved comments in the document. */
export const CommentSwitches = observer(function CommentSwitches() {
  const services = useServices()
  const { stores, storage, translation } = services
  const { storeApplicationSettings: settings } = stores
  // Presentations have no such settings: they always show all unresolved comments.
  if (editorType === 'pe') return null
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  // Reads both settings from the store, so it must run after the store has changed. While comments
  // are off, switching resolved comments on still hides everything; the choice takes effect once
  // comments are shown again, as `zyl_showComments(true)`.
  const display = () => {
    const editor = commentEditorOf(services)
    if (settings.isComments) editor?.zyl_showComments(settings.isResolvedComments)
    else editor?.zyl_hideComments()
  }
  return (
    <Rows title={text('textComments')}>
      <SwitchRow
        title={text('textShowComments')}
        isOn={settings.isComments}
        onChange={isOn => {
          settings.changeDisplayComments(isOn)
          storage.setBool(editorType + SHOWS_COMMENTS, isOn)
          display()
        }}
      />
      <SwitchRow
        title={text('textShowResolved')}
        isOn={settings.isResolvedComments}
        onChange={isOn => {
          settings.changeDisplayResolved(isOn)
          storage.setBool(editorType + SHOWS_RESOLVED, isOn)
          display()
        }}
      />
    </Rows>
  )
})
