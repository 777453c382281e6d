import { Link, NavLeft, NavRight, Navbar, NavTitle } from 'framework7-react'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { Icon } from '../icons/icon'
import { useServices } from '../main/services-context'

interface BarButton {
  readonly icon: string
  /** For those who cannot see the icon. */
  readonly label: string
  readonly id?: string
  readonly isDisabled?: boolean
  readonly onClick: () => void
}

export interface ToolbarProps {
  /** The section of the locale file that has the bar's texts. */
  readonly section: string
  /** Missing buttons belong to screens that the application does not have. */
  readonly onBack?: () => void
  readonly onSearch?: () => void
  readonly onSettings?: () => void
  readonly onCollaboration?: () => void
  /** The buttons for formatting and inserting. */
  readonly editButtons?: ReactNode
  readonly onRename?: () => void
  readonly children?: ReactNode
}

/** The bar over the document. Its children stand below it, as the search bar does. */
export const Toolbar = observer(function Toolbar(props: ToolbarProps) {
  const { stores, editorApi, translation } = useServices()
  const { storeToolbarSettings: settings, storeAppOptions, storeDocumentInfo } = stores
  const isDisabled = settings.disabledControls
  const isEditable = storeAppOptions.isEdit && !settings.disabledEditControls
  const text = (name: string) => translation.t(`${props.section}.${name}`)
  const button = (icon: string, textName: string, onClick: (() => void) | undefined, rest: Partial<BarButton> = {}) =>
    onClick && <BarLink icon={icon} label={text(textName)} onClick={onClick} isDisabled={isDisabled} {...rest} />

  return (
    <Navbar id="editor-navbar" className="main-navbar">
      <NavLeft>
        {button('back', 'textBack', props.onBack, { id: 'btn-back', isDisabled: false })}
        {isEditable &&
          button('undo', 'textUndo', () => editorApi.get()?.zyl_undo(), {
            id: 'btn-undo',
            isDisabled: isDisabled || !settings.isCanUndo,
          })}
        {isEditable &&
          button('redo', 'textRedo', () => editorApi.get()?.zyl_redo(), {
            id: 'btn-redo',
            isDisabled: isDisabled || !settings.isCanRedo,
          })}
      </NavLeft>
      {storeAppOptions.customization['toolbarHideFileName'] !== true && (
        <NavTitle>
          <span onClick={props.onRename}>{storeDocumentInfo.dataDoc?.title}</span>
        </NavTitle>
      )}
      <NavRight>
        {isEditable && props.editButtons}
        {button('search', 'textSearch', props.onSearch, { id: 'btn-search' })}
        {button('settings', 'textSettings', props.onSettings, {
          id: 'btn-settings',
          isDisabled: isDisabled || settings.disabledSettings,
        })}
        {button('collaboration', 'textCollaboration', props.onCollaboration, { id: 'btn-coauth' })}
      </NavRight>
      {props.children}
    </Navbar>
  )
})

function BarLink({ icon, label, id, isDisabled = false, onClick }: BarButton) {
  return (
    <Link id={id} iconOnly aria-label={label} className={isDisabled ? 'disabled' : ''} onClick={onClick}>
      <Icon name={icon} />
    </Link>
  )
}

/** A button of the bar with its name in small type under the icon. */
export function CaptionedButton({ icon, label, id, isDisabled = false, onClick }: BarButton) {
  return (
    <Link id={id} iconOnly className={`captioned-button ${isDisabled ? 'disabled' : ''}`} onClick={onClick}>
      <Icon name={icon} />
      <span className="caption">{label}</span>
    </Link>
  )
}
