/*
 * Shows a form for a link and writes it to the selection when the user confirms. The fields are
 * filled once from the selection and then live in the state of the screen, so nothing reaches the
 * spreadsheet before saving. The pages for type and sheet report back through callbacks that
 * change this same state. Saving closes the panel only if the editor accepts the link; otherwise
 * the form stays with its input.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { LinkDescription } from '../../../../../../engine/cell/editor/commands/link-commands'
import { errorTextName } from '../../../../common/mobile/main/error-messages'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { useClosePanel } from '../../../../common/mobile/ui/panels'
import { Row, Rows, TextRow } from '../../../../common/mobile/ui/rows'
import { LinkTypePage } from '../../../../common/mobile/view/link-type-page'
import { warn } from '../../../../common/mobile/view/warn'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { storeWorksheets } from '../../stores/worksheets'
import { LinkSheetPage, type LinkType, linkTypes } from './link-pages'

/**
 * Holds the fields of both link types at once, so switching the type back and forth loses no
 * input. Only saveLink() drops those that don't fit.
 */
interface LinkFields {
  readonly type: LinkType
  readonly address: string
  readonly sheet: string
  readonly range: string
  readonly text: string
  readonly tip: string
}

/** Returns the fields of the selected link, or of a new link with the text of the selection. */
function fieldsOfSelection(services: ApplicationServices): LinkFields & { readonly isNew: boolean } {
  const editor = spreadsheetOf(services)
  // A link without an address points to cells. If there is no link, the type is 'ext': for a cell
  // showing "Total" on Sheet1 the form starts with an empty address, the sheet Sheet1, the range
  // A1, the text "Total" and isNew true.
  const link = editor?.zyl_getLink()
  const activeSheet = editor?.zyl_getWorksheetName(editor.zyl_getActiveWorksheetIndex()) ?? ''
  return {
    type: link && link.address === undefined ? 'int' : 'ext',
    address: link?.address ?? '',
    sheet: link?.sheet ?? activeSheet,
    range: link?.range ?? 'A1',
    text: link?.text ?? editor?.zyl_getShownText() ?? '',
    tip: link?.tip ?? '',
    isNew: link === undefined,
  }
}

/** Page that adds a link to the selected cells or to text in a drawing, or changes the existing link. */
export const LinkScreen = observer(function LinkScreen() {
  const services = useServices()
  const pages = usePages()
  const close = useClosePanel()
  // The function form makes the selection be read only at the first render. Later renders keep
  // what the user has typed.
  const [fields, setFields] = useState(() => fieldsOfSelection(services))
  const text = (name: string) => services.translation.t(`View.Add.${name}`)
  // Merges into the latest state, not into the fields of this render. The pages opened below hold
  // on to an older version of this function, and with those older fields they would undo other
  // changes.
  const change = (changed: Partial<LinkFields>) => setFields(before => ({ ...before, ...changed }))
  const { type, isNew } = fields

  const save = () => {
    // After an error the panel remains open, so the user can correct the input.
    if (saveLink(services, fields)) close()
  }
  const remove = () => {
    // Removing acts on the spreadsheet at once and ignores changes in the form.
    spreadsheetOf(services)?.zyl_removeLink()
    close()
  }
  const chooseType = () =>
    pages.open(<LinkTypePage<LinkType> types={linkTypes} curType={type} changeType={next => change({ type: next })} />)
  const chooseSheet = () => {
    // Hidden sheets aren't offered. If the link leads to one, find() returns undefined and no
    // sheet is marked, but the field keeps its name until another is chosen.
    const sheets = storeWorksheets.visibleSheets.map(({ name }) => ({ value: name, caption: name }))
    pages.open(
      <LinkSheetPage
        curSheet={sheets.find(({ value }) => value === fields.sheet)}
        sheets={sheets}
        changeSheet={({ value }) => change({ sheet: value })}
      />,
    )
  }
  return (
    <Page title={text('textLinkSettings')}>
      <Rows>
        <Row
          title={text('textLinkType')}
          value={text(type === 'ext' ? 'textExternalLink' : 'textInternalDataRange')}
          opensPage
          onClick={chooseType}
        />
        {type === 'ext' ? (
          <TextRow
            title={text('textLink')}
            placeholder={text('textRequired')}
            inputMode="url"
            value={fields.address}
            onChange={address => change({ address })}
          />
        ) : (
          <>
            <Row title={text('textSheet')} value={fields.sheet} opensPage onClick={chooseSheet} />
            <TextRow
              title={text('textRange')}
              placeholder={text('textRequired')}
              value={fields.range}
              onChange={range => change({ range })}
            />
          </>
        )}
      </Rows>
      <Rows>
        <TextRow title={text('textDisplay')} value={fields.text} onChange={shown => change({ text: shown })} />
        <TextRow title={text('textScreenTip')} value={fields.tip} onChange={tip => change({ tip })} />
      </Rows>
      <div className="page-buttons">
        {!isNew && <TextButton text={text('textRemoveLink')} onClick={remove} />}
        <TextButton isMain text={text(isNew ? 'textInsert' : 'textDone')} onClick={save} />
      </div>
    </Page>
  )
})

/** Saves the link and returns whether that succeeded. If not, the user sees the reason. */
function saveLink(services: ApplicationServices, { type, address, sheet, range, text, tip }: LinkFields): boolean {
  // Only the target of the chosen type goes into the link. The missing address is also how
  // fieldsOfSelection() recognises an internal link later.
  const link: LinkDescription = { ...(type === 'ext' ? { address } : { sheet, range }), text, tip }
  const error = spreadsheetOf(services)?.zyl_insertLink(link)
  // A falsy result means that there is no error to show.
  if (!error) return true
  // The message isn't awaited, because the caller needs the result right away to keep the panel
  // open.
  void warn(services, services.translation.t(`Main.${errorTextName(error)}`))
  return false
}
