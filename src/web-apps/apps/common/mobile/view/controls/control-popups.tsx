/*
 * Connects a touched content control with the panels that offer its entries or picture commands.
 * Notifications store the control and select the panel; a choice there closes the panel and then
 * calls the editor with the control's id. While a panel is open, the editor can also close it
 * through a callback.
 */
import { useEffect, useState } from 'react'
import type { ListControl, TouchedControl } from '../../../../../../engine/word/view/control-marks'
import type { ApplicationServices } from '../../services/application-services'
import { hasCommands } from '../../services/has-commands'
import { useServices } from '../../services/services-context'
import type { ContentControlCommands } from './content-control-lists'
import { ContentControlListPopup } from './control-list'
import { ContentControlPictureListPopup } from './control-pictures'

/**
 * Returns the commands of the lists for a control. Each command closes the list first, so that the user sees the text
 * change.
 */
export function controlActions(
  services: Pick<ApplicationServices, 'editorApi'>,
  { id }: TouchedControl,
  closeModal: () => void,
) {
  // The arguments are typed after the command's own parameters, without the leading id, which is
  // added in the call. For "zyl_setControlText" that leaves one text, and for
  // "zyl_removeControlPicture" nothing.
  const run = <Name extends keyof ContentControlCommands>(
    name: Name,
    ...args: Parameters<ContentControlCommands[Name]> extends [string, ...infer Rest] ? Rest : never
  ) => {
    closeModal()
    const editor = services.editorApi.get()
    // Some editors have lists, but no pictures.
    if (hasCommands<ContentControlCommands>(editor, name)) Reflect.apply(editor[name], editor, [id, ...args])
  }
  return {
    onChangeItemList: (value: string) => run('zyl_selectControlItem', value),
    onAddItem: (text: string) => run('zyl_setControlText', text),
    // Only the id is passed here, and the missing address makes the editor ask the user for a
    // picture.
    onPictureFromLibrary: () => run('zyl_setControlPicture'),
    onPictureFromAddress: (address: string) => run('zyl_setControlPicture', address),
    onRemovePicture: () => run('zyl_removeControlPicture'),
  }
}

/** Shows the list or the picture commands of the content control that the user has touched. */
export function ContentControlPopups() {
  const services = useServices()
  const { notifications, editorApi } = services
  // Closing resets only the opened state, so the control stays stored and its popup stays rendered
  // with isOpen false.
  const [list, setList] = useState<ListControl>()
  const [picture, setPicture] = useState<TouchedControl>()
  // One value serves both panels, so they cannot be open together: opening the pictures closes the
  // list.
  const [opened, setOpened] = useState<'list' | 'picture'>()
  const closeModal = () => setOpened(undefined)
  useEffect(() => {
    const openList = (control: ListControl | readonly string[]) => {
      // For a cell of a sheet, the same notification carries an array of texts. An array has no
      // "items", so it is ignored here.
      if (!('items' in control)) return
      setList(control)
      setOpened('list')
    }
    const openPictures = (control: TouchedControl) => {
      setPicture(control)
      setOpened('picture')
    }
    notifications.on('openDropdownList', openList)
    notifications.on('openPdfDropdownList', openList)
    notifications.on('openFormImageListPhone', openPictures)
    notifications.on('openFormImageListTablet', openPictures)
    return () => {
      notifications.off('openDropdownList', openList)
      notifications.off('openPdfDropdownList', openList)
      notifications.off('openFormImageListPhone', openPictures)
      notifications.off('openFormImageListTablet', openPictures)
    }
  }, [notifications])
  // The control may be removed while its list is open.
  useEffect(() => {
    // No callback is registered while both panels are closed. A switch from one panel to the other
    // runs the cleanup before registering again, so callbacks do not pile up.
    if (!opened) return undefined
    const editor = editorApi.get()
    const close = () => setOpened(undefined)
    editor?.zyl_registerCallback('zyl_onHideContentControlsActions', close)
    return () => editor?.zyl_unregisterCallback('zyl_onHideContentControlsActions', close)
  }, [opened, editorApi])
  return (
    <>
      {list && (
        <ContentControlListPopup
          isOpen={opened === 'list'}
          listItems={list.items}
          isComboBox={list.isComboBox}
          currentValue={list.items.find(({ caption }) => caption === list.text)?.value}
          typedText={list.text}
          closeModal={closeModal}
          {...controlActions(services, list, closeModal)}
        />
      )}
      {picture && (
        <ContentControlPictureListPopup
          isOpen={opened === 'picture'}
          closeModal={closeModal}
          {...controlActions(services, picture, closeModal)}
        />
      )}
    </>
  )
}
