/*
 * Shows the entries of a content control in a panel and, for a combo box, leads to a second page
 * where the user types another text. A chosen entry and a saved text go to separate callbacks of
 * the parent. The panel stays open until the parent changes isOpen, so those callbacks must also
 * see to closing it.
 */
import { useState } from 'react'
import { useServices } from '../../services/services-context'
import { TextButton } from '../../ui/buttons'
import { type ListItem, LongList } from '../../ui/long-list'
import { Page, Pages, usePages } from '../../ui/pages'
import { Panel } from '../../ui/panels'
import { Row, Rows } from '../../ui/rows'
import './popups.css'

interface ListProps {
  readonly listItems: readonly ListItem<string>[]
  readonly onChangeItemList: (value: string) => void
  /** Whether the control is a combo box, which accepts other texts, too. */
  readonly isComboBox: boolean
  readonly onAddItem: (text: string) => void
  /**
   * Value of the current entry, not its caption. It is undefined when no entry matches the
   * control's text, as with a text that the user typed.
   */
  readonly currentValue: string | undefined
  /** Initial text in the field for another text. */
  readonly typedText: string
}

interface ContentControlListPopupProps extends ListProps {
  readonly isOpen: boolean
  readonly closeModal: () => void
}

/** List of the entries that a drop-down list or a combo box in the text offers. */
export function ContentControlListPopup({ isOpen, closeModal, ...list }: ContentControlListPopupProps) {
  return (
    <Panel
      isOpen={isOpen}
      onClose={closeModal}
      phoneKind="list"
      phoneClass="dropdown-list-popup"
      tabletId="dropdown-list-popover"
      target="#dropdown-list-target"
    >
      <Pages section="Edit">
        <ItemsPage {...list} />
      </Pages>
    </Panel>
  )
}

function ItemsPage({ listItems, onChangeItemList, isComboBox, onAddItem, currentValue, typedText }: ListProps) {
  const { translation } = useServices()
  const pages = usePages()
  // The element keeps the props of this moment, so the new page starts with the text that the
  // control had when the row was tapped.
  const typeAnother = () => pages.open(<NewItemPage typedText={typedText} onAddItem={onAddItem} />)
  return (
    <Page title={translation.t('Edit.textChooseItem')}>
      {isComboBox && (
        <Rows>
          <Row title={translation.t('Edit.textOwnItem')} opensPage onClick={typeAnother} />
        </Rows>
      )}
      <LongList items={listItems} current={currentValue} onChoose={onChangeItemList} />
    </Page>
  )
}

/** Opens the keyboard immediately. Nothing may scroll to the field, because the page is still sliding in. */
const takeFocus = (field: HTMLInputElement | null) => field?.focus({ preventScroll: true })

function NewItemPage({ typedText, onAddItem }: Pick<ListProps, 'typedText' | 'onAddItem'>) {
  const { translation } = useServices()
  // The prop only supplies the initial state, so a later change of it does not overwrite what the
  // user is typing. Only the save button passes the text on, exactly as typed: spaces are kept,
  // and an empty text is possible.
  const [text, setText] = useState(typedText)
  const t = (name: string) => translation.t(`Edit.${name}`)
  return (
    <Page
      title={t('textOwnItem')}
      cancelText={t('textCancel')}
      action={<TextButton text={t('textSave')} onClick={() => onAddItem(text)} />}
    >
      <Rows>
        <li>
          <input
            ref={takeFocus}
            className="row own-item"
            type="text"
            autoComplete="off"
            aria-label={t('textOwnItem')}
            placeholder={t('textPlaceholder')}
            value={text}
            onChange={event => setText(event.target.value)}
          />
        </li>
      </Rows>
    </Page>
  )
}
