/*
 * Shows a floating button next to pasted content while the editor offers other ways to paste it.
 * Editor callbacks store or clear the current offer in state, and the button is drawn through a
 * portal into the editing area at the place given by the offer. A tap opens a list of the options,
 * and the chosen one goes back to the editor as a command.
 */
import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import type { ButtonPlace } from '../../../../../engine/common/clipboard/paste-options-manager'
import { Icon } from '../icons/icon'
import { hasCommands } from '../services/has-commands'
import { useServices } from '../services/services-context'
import { editingArea } from '../utils/editing-area'
import './paste-options.css'

interface PasteCommands {
  zyl_SpecialPaste(option: string): void
}

interface Offer {
  readonly options: readonly string[]
  readonly chosen: string
  /** Place of the button, or undefined while the pasted content is out of sight. */
  readonly place: ButtonPlace | undefined
}

const buttonSize = 40
const distance = 6

/** Small button beside pasted content, which lists other ways to paste it. */
export function PasteOptions() {
  const { editorApi, notifications, dialogs, translation } = useServices()
  const [offer, setOffer] = useState<Offer>()

  useEffect(() => {
    const show = (options: readonly string[], chosen: string, place: ButtonPlace | undefined) =>
      setOffer({ options, chosen, place })
    const hide = () => setOffer(undefined)
    // Runs at once if the editor exists, otherwise on 'document:ready'. It first removes itself
    // from that event, so that a repeated event doesn't register the callbacks again.
    const listen = () => {
      notifications.off('document:ready', listen)
      const editor = editorApi.get()
      editor?.zyl_registerCallback('zyl_onShowSpecialPasteOptions', show)
      editor?.zyl_registerCallback('zyl_onHideSpecialPasteOptions', hide)
    }
    if (editorApi.get()) listen()
    else notifications.on('document:ready', listen)
    // Covers both cases: unmounting before the document is ready, when only the notification is
    // pending, and afterwards, when the editor holds the callbacks.
    return () => {
      notifications.off('document:ready', listen)
      const editor = editorApi.get()
      editor?.zyl_unregisterCallback('zyl_onShowSpecialPasteOptions', show)
      editor?.zyl_unregisterCallback('zyl_onHideSpecialPasteOptions', hide)
    }
  }, [editorApi, notifications])

  const area = editingArea()
  if (!offer?.place || !area) return null
  const { options, chosen, place } = offer

  const choose = async () => {
    const answer = await dialogs.chooseAction([
      options.map(option => ({ text: translation.t(`ContextMenu.paste_${option}`), isBold: option === chosen })),
      [{ text: translation.t('ContextMenu.menuCancel') }],
    ])
    // The answer holds the group and the index within it. [0, 2] gives the third option, while [1,
    // 0] is the cancel button and gives undefined, as does a missing answer.
    const option = answer?.[0] === 0 ? options[answer[1]] : undefined
    const editor = editorApi.get()
    if (option !== undefined && hasCommands<PasteCommands>(editor, 'zyl_SpecialPaste')) editor.zyl_SpecialPaste(option)
  }

  // Keeps the whole button inside the area. With a room of 400 the limit is 400 - 40 - 6 = 354, so
  // 386 becomes 354 and -14 becomes 6. In a room too small for both margins, the left or top
  // margin wins.
  const within = (length: number, room: number) => Math.max(distance, Math.min(length, room - buttonSize - distance))
  const style = {
    left: within(place.x + distance, area.offsetWidth),
    top: within(place.y + distance, area.offsetHeight),
  }
  return createPortal(
    <button
      type="button"
      className="paste-options"
      style={style}
      aria-label={translation.t('ContextMenu.pasteOptions')}
      // The text keeps the focus, so that the user can type on after a choice.
      onMouseDown={event => event.preventDefault()}
      onClick={() => void choose()}
    >
      <Icon name="paste" />
    </button>,
    area,
  )
}
