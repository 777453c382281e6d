import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { useServices } from '../services/services-context'
import { IconButton } from '../ui/buttons'
import { useUndoKeys } from './undo-keys'

/** Properties of the toolbar. A button is only shown if its function is given. */
interface ToolbarProps {
  readonly isHidden: boolean
  /** Whether nothing can be changed at the moment. */
  readonly isReadOnly: boolean
  readonly onBack?: () => void
  readonly onSearch?: () => void
  readonly onSettings?: () => void
  readonly onCollaboration?: () => void
  readonly onRename?: () => void
  /** Buttons for formatting and inserting. */
  readonly editButtons?: ReactNode
}

/** Bar above the document. */
export const Toolbar = observer(function Toolbar(props: ToolbarProps) {
  const { isHidden, isReadOnly, onBack, onSearch, onSettings, onCollaboration, onRename, editButtons } = props
  const { stores, editorApi, translation, openPanels, mainPanels, dialogs } = useServices()
  const { storeToolbarSettings: settings, storeAppOptions: options, storeDocumentInfo } = stores
  const isDisabled = settings.disabledControls
  const text = (name: string) => translation.t(`Toolbar.${name}`)
  // Most users may edit, so the toolbar shows these buttons until the user's rights are known.
  const mayChange = options.isEdit || options.isRestrictedEdit || !options.areRightsKnown
  const can = {
    undo: mayChange && !isReadOnly && settings.isCanUndo,
    redo: mayChange && !isReadOnly && settings.isCanRedo,
  }
  const run = (step: 'undo' | 'redo') => editorApi.get()?.[`zyl_${step}`]()
  useUndoKeys(step => {
    // The panel for formatting follows the document, so undoing also works while it is open. A question that was asked
    // from there needs an answer first.
    const isVisible = (mainPanels.isOpen('edit') && !dialogs.isOpen) || !openPanels.isDocumentCovered
    if (can[step] && isVisible) run(step)
  })
  const title = options.customization['toolbarHideFileName'] === true ? '' : storeDocumentInfo.dataDoc?.title
  const isOff = isDisabled || settings.disabledSettings
  const screens = [
    { id: 'btn-search', icon: 'search', label: text('textSearch'), isDisabled, onClick: onSearch },
    { id: 'btn-settings', icon: 'settings', label: text('textSettings'), isDisabled: isOff, onClick: onSettings },
    { id: 'btn-coauth', icon: 'collaboration', label: text('textCollaboration'), isDisabled, onClick: onCollaboration },
  ]

  return (
    <header id="editor-navbar" className={isHidden ? 'main-bar is-hidden' : 'main-bar'} inert={isHidden}>
      <div className="bar-start">
        {onBack && <IconButton id="btn-back" icon="back" label={text('textBack')} onClick={onBack} />}
        {mayChange && (
          <>
            <IconButton
              id="btn-undo"
              icon="undo"
              label={text('textUndo')}
              isDisabled={!can.undo}
              onClick={() => run('undo')}
            />
            <IconButton
              id="btn-redo"
              icon="redo"
              label={text('textRedo')}
              isDisabled={!can.redo}
              onClick={() => run('redo')}
            />
          </>
        )}
      </div>
      <div className="document-title">
        {onRename && title ? (
          <button type="button" disabled={isReadOnly} onClick={onRename}>
            {title}
          </button>
        ) : (
          <span>{title}</span>
        )}
      </div>
      <div className="bar-end">
        {editButtons}
        {screens.map(
          ({ onClick, ...button }) => onClick && <IconButton key={button.id} {...button} onClick={onClick} />,
        )}
      </div>
    </header>
  )
})
