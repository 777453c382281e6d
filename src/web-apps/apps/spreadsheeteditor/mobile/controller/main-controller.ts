/*
 * Connects the spreadsheet engine with the stores, panels and dialogs of the mobile app. The
 * constructor registers callbacks on the editor, which pass events on as notifications, refresh
 * the worksheet store or open a dialog. Answers go back to the engine by a direct call or by the
 * reply function that came with the question. Sheet protection is read from the engine when the
 * active sheet changes, and from the store otherwise. The editor is looked up again for many of
 * the later steps, and these do nothing if there is none.
 */
import type { SpreadsheetEditor } from '../../../../../engine/cell/editor/spreadsheet-editor'
import type { CellPosition } from '../../../../../engine/cell/model/sheet-selection'
import { registerPlaceOpener } from '../../../../../engine/common/base/links'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { c_oZylFileType, type FileType } from '../../../../../engine/common/editor/document-io/file-types'
import { downloadType } from '../../../common/mobile/main/downloads'
import { MainController } from '../../../common/mobile/main/main-controller'
import { keepKeyboard } from '../../../common/mobile/main/soft-keyboard'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { editingArea, placeAreaTarget } from '../../../common/mobile/utils/editing-area'
import { member, textMember } from '../../../common/mobile/utils/read-member'
import { FILTER_TARGET_ID } from '../screens/filter/filter-controller'
import { storeCellSettings } from '../stores/cell-settings'
import { type SheetProtection, storeWorksheets } from '../stores/worksheets'
import { loadFunctions } from './function-texts'
import { warn } from '../../../common/mobile/view/warn'
import { LinkedFiles } from './linked-files'
import { spreadsheetOf } from './spreadsheet'

/**
 * Adds the event to the shared list of notifications, so that its arguments are checked wherever
 * it is triggered or received.
 */
declare module '../../../common/mobile/services/contracts' {
  interface NotificationArguments {
    /** Requests a PDF of the workbook. If `isForHost` is true, the host receives the file. */
    'download:settings': [controller: MainController, type: FileType, isForHost: boolean]
  }
}

/** Pause of automatic saving, in ms, while the user decides whether to leave the page. */
const savingPause = 500

/**
 * Controller of a workbook. It extends the shared controller by sheets, protection, linked
 * workbooks, lists of values and the questions that only workbooks need.
 */
export class SpreadsheetMainController extends MainController {
  /**
   * Each name is also the end of the name of a getter in the engine's protection options: 'Sort'
   * is read by zyl_getSort. The same names are the keys of wsProps, by which menus ask what is
   * forbidden.
   */
  readonly wsLockOptions = [
    'AutoFilter',
    'DeleteColumns',
    'DeleteRows',
    'FormatCells',
    'FormatColumns',
    'FormatRows',
    'InsertColumns',
    'InsertHyperlinks',
    'InsertRows',
    'Objects',
    'PivotTables',
    'Scenarios',
    'SelectLockedCells',
    'SelectUnlockedCells',
    'Sort',
  ]
  readonly _state = { isFromGatewayDownloadAs: false }
  /**
   * Kept so that another attempt to leave the page can restart the pause.
   */
  continueSavingTimer: ReturnType<typeof setTimeout> | undefined
  private readonly linkedFiles: LinkedFiles

  constructor(editor: DocumentEditor, services: ApplicationServices) {
    super(editor, services)
    // Has to exist before init runs, which gives its `find` function to the engine.
    this.linkedFiles = new LinkedFiles(services.gateway)
    this.questions.set('ReplaceContentsConfirm', { title: 'notcriticalErrorTitle', text: 'textReplaceContents' })
    editor.zyl_registerCallback('zyl_onNeedUpdateExternalReference', () => void this.onNeedUpdateExternalReference())
    editor.zyl_registerCallback('zyl_onEntriesListMenu', (...offer) => void this.onEntriesListMenu(...offer))
    editor.zyl_registerCallback('zyl_onFormControlList', (id, captions, chosen) => {
      // Only a tablet needs an anchor, which is placed at the lower left corner of the control. On
      // other devices `box` stays undefined.
      const box = services.device.isTablet ? spreadsheetOf(services)?.zyl_getFormControlBox(id) : undefined
      if (box) placeAreaTarget('dropdown-list-target', { x: box.left, y: box.bottom })
      // Binds the choice to the control for which the list was opened, so the list only has to
      // return an index.
      const choose = (index: number) => spreadsheetOf(services)?.zyl_chooseInFormControl(id, index)
      services.notifications.trigger('openFormControlList', captions, chosen, choose)
    })
    editor.zyl_registerCallback('zyl_onFilterMenu', (options, { x, y, width, height }) => {
      // The anchor is the lower right corner of the given box: with x 100, y 40, width 20 and
      // height 24, it is at 120, 64.
      if (services.device.isTablet) placeAreaTarget(FILTER_TARGET_ID, { x: x + width, y: y + height })
      services.notifications.trigger('openFilterMenu', options)
    })
    editor.zyl_registerCallback('zyl_onToggleAutoCorrectOptions', shown =>
      services.notifications.trigger('offerAutoCorrect', shown?.options[0]),
    )
    editor.zyl_registerCallback('zyl_onFilterInfo', (shown, all) =>
      services.notifications.trigger('rowsFiltered', shown, all),
    )
    editor.zyl_registerCallback('zyl_onFormulaKept', cell => services.notifications.trigger('formulaKept', cell))
    editor.zyl_registerCallback('zyl_onRenameCellTextEnd', (found, replaced) => {
      // The user is told only about an incomplete replacement, such as 3 of 5 found places.
      if (found !== replaced) services.notifications.trigger('replacedInPart', found, replaced)
    })
    // Receives the event that onDownloadAs triggers for PDF formats, too.
    services.notifications.on('download:settings', (_controller, type, isForHost) => this.download(type, isForHost))
    // Without a warning, the event is left alone and the page closes without a question.
    window.addEventListener('beforeunload', event => {
      const warning = this.onBeforeUnload()
      if (warning === undefined) return
      event.preventDefault()
      // Web views before Chromium 119 read only this property.
      event.returnValue = warning
    })
    const spreadsheet = spreadsheetOf(services)
    if (spreadsheet) this.followSheets(spreadsheet)
    if (spreadsheet?.textInput) keepKeyboard(services, spreadsheet.textInput)
  }

  /** Updates the sheet tabs and screens when the workbook changes. */
  private followSheets(editor: SpreadsheetEditor): void {
    storeCellSettings.connect(editor)
    // The list of sheets is replaced first, so that the active index refers to the new list.
    const readSheets = () => {
      storeWorksheets.resetSheets(editor.zyl_getSheetTabs())
      showActive(editor.zyl_getActiveWorksheetIndex())
    }
    const showActive = (index: number) => {
      storeWorksheets.setActiveWorksheet(index)
      // The protection must be read afresh, because the store still holds that of the sheet that
      // was active before.
      storeWorksheets.setProtection(this.getWSProps(true), editor.zyl_isProtectedWorkbook())
    }
    editor.zyl_registerCallback('zyl_onSheetsChanged', readSheets)
    editor.zyl_registerCallback('zyl_onActiveSheetChanged', showActive)
    editor.zyl_registerCallback('zyl_onDocumentContentReady', readSheets)
    editor.zyl_registerCallback('zyl_onDocumentReplaced', readSheets)
    // The names and the argument separator come from the engine along with the explanations, so a
    // change of the formula language requires loading them again.
    editor.zyl_registerCallback('zyl_onFormulaLanguageChanged', () => void loadFunctions(this.services, editor))
    registerPlaceOpener(placeName => editor.zyl_goToPlace(placeName))
  }

  /**
   * The option is read after the shared initialization. If the host can't supply linked files, the
   * engine gets no source for them.
   */
  protected override init(config: unknown): void {
    super.init(config)
    const { canRequestReferenceData } = this.services.stores.storeAppOptions
    spreadsheetOf(this.services)?.zyl_setLinkedFileSource(canRequestReferenceData ? this.linkedFiles.find : undefined)
  }

  /** Opens the document. The host can prevent the user's filters from being shared with other users. */
  protected override openDocument(doc: unknown): void {
    // Set before the document is opened. Only an explicit false turns sharing off, so a missing
    // permission leaves it on.
    spreadsheetOf(this.services)?.zyl_setSharedFiltering(member(doc, 'permissions', 'modifyFilter') !== false)
    super.openDocument(doc)
  }

  protected override insertPictures(addresses: readonly string[]): void {
    void spreadsheetOf(this.services)?.zyl_addImageDrawingObject(addresses)
  }

  protected override documentIsReady(): void {
    super.documentIsReady()
    const editor = spreadsheetOf(this.services)
    // The function texts load in the background, and the document can be used meanwhile.
    if (editor) void loadFunctions(this.services, editor)
  }

  /** Asks the user before data from other workbooks is updated, because it may not be trustworthy. */
  async onNeedUpdateExternalReference(): Promise<void> {
    const answer = await this.services.dialogs.ask({
      title: this.text('notcriticalErrorTitle'),
      text: this.text('textWarnUpdateExternalData'),
      answers: [{ text: this.text('textUpdate') }, { text: this.text('textDontUpdate') }],
    })
    const editor = spreadsheetOf(this.services)
    // Only the first answer, at position 0, starts the update. The editor is looked up after the
    // dialog, because waiting for the answer can take long.
    if (answer !== 0 || !editor) return
    const unavailable = await editor.zyl_updateExternalReferences(editor.zyl_getExternalReferences())
    // The update returns the files that couldn't be read. There is no message if the list is empty
    // or missing.
    if (!unavailable?.length) return
    await warn(
      this.services,
      this.text('textNotUpdated').replace('{0}', () => unavailable.join(', ')),
    )
  }

  /**
   * Opens the list of values for the active cell. If there are none, the user gets a message. `isAtEnd` is true if the
   * user has pressed the cell's own button, and then there is no message.
   */
  async onEntriesListMenu(isAtEnd: boolean, items?: readonly string[], values?: readonly string[]): Promise<void> {
    const { stores, device, notifications } = this.services
    const { isEdit, isRestrictedEdit } = stores.storeAppOptions
    // Users with restricted editing may choose values, too. Viewers and disconnected users get
    // neither a list nor a message.
    if ((!isEdit && !isRestrictedEdit) || stores.users.isDisconnected) return
    if (items?.length) {
      // The anchor has to be in place before the list opens.
      if (device.isTablet) this.placeListTarget(isAtEnd)
      return notifications.trigger('openDropdownList', items, values)
    }
    if (isAtEnd) return
    await warn(this.services, this.text('textNoChoices'))
  }

  /** Places the anchor of the list below the active cell, but never above the editing area. */
  private placeListTarget(isAtEnd: boolean): void {
    const cell = spreadsheetOf(this.services)?.zyl_getActiveCellCoord()
    if (!cell || !editingArea()) return
    const { x, y, width, height } = cell
    // The list starts at the right edge of the cell if its button was pressed, and otherwise at
    // the left edge. For a cell that is partly scrolled out, with y -10 and height 20, the anchor
    // is at 20 instead of 10.
    placeAreaTarget('dropdown-list-target', { x: x + (isAtEnd ? width : 0), y: Math.max(y, 0) + height })
  }

  /**
   * Returns what the protection of the active sheet forbids. The stored answer is used unless `isRefreshed` is true.
   */
  getWSProps(isRefreshed = false): SheetProtection {
    const { isEdit, isRestrictedEdit, config } = this.services.stores.storeAppOptions
    // Without a configuration or any right to edit, there is nothing to forbid, so the result has
    // neither member.
    if (Object.keys(config).length === 0 || (!isEdit && !isRestrictedEdit)) return {}
    if (!isRefreshed) return { wsLock: storeWorksheets.wsLock, wsProps: storeWorksheets.wsProps }
    const editor = spreadsheetOf(this.services)
    const wsLock = editor?.zyl_isProtectedSheet() ?? false
    const options: Readonly<Record<string, () => boolean>> | undefined = editor?.zyl_getProtectedSheet()
    // The sheet is protected, but no details are known, so no single action is listed as
    // forbidden.
    if (wsLock && !options) return { wsLock, wsProps: {} }
    // Makes pairs such as ['Sort', true], where true means forbidden. On an unprotected sheet each
    // value is false, and a getter that doesn't exist counts as false.
    const answers = this.wsLockOptions.map(
      name => [name, wsLock && (options?.[`zyl_get${name}`]?.() ?? false)] as const,
    )
    return { wsLock, wsProps: Object.fromEntries(answers) }
  }

  /**
   * Saves the user's settings. Returns the question that the web view asks before it leaves the page, or undefined if
   * it can leave at once.
   */
  onBeforeUnload(): string | undefined {
    const { storage, stores } = this.services
    // The settings are saved first, so this also happens for viewers and unchanged documents.
    storage.save()
    const mode = textMember(this.editorConfig, 'mode')
    const mayEdit = stores.storeAppOptions.isEdit && mode !== 'view' && mode !== 'editdiagram'
    if (!mayEdit) return undefined
    // Takes over text that is still being typed. Otherwise the next line could miss it and the
    // page would close without a question.
    this.api.commitPendingInput()
    // Input that the editor still reports as unwritten after that counts as a change, too.
    if (!this.api.isDocumentModified() && !spreadsheetOf(this.services)?.hasUnwrittenInput) return undefined
    this.api.zyl_stopSaving()
    // A second attempt within the pause starts it anew. Otherwise the first timer would resume
    // saving too early.
    clearTimeout(this.continueSavingTimer)
    this.continueSavingTimer = setTimeout(() => this.api.zyl_continueSaving(), savingPause)
    return this.text('leavePageText')
  }

  override onDownloadAs(format: unknown): void {
    this._state.isFromGatewayDownloadAs = true
    const type = downloadType('cell', format)
    const { PDF, PDFA } = c_oZylFileType
    // Other formats go straight to the host. PDF formats are announced by a notification first,
    // and the listener in the constructor starts their download.
    if (type !== PDF && type !== PDFA) return this.download(type, true)
    this.services.notifications.trigger('download:settings', this, type, true)
  }

  /**
   * Asks for the password of a protected range and lets the engine check it. The reply is given on
   * each path, with `isCancelled` set if no attempt was made.
   */
  private async askRangePassword(
    reply: (isConfirmed: boolean, isCancelled?: boolean) => void,
    cell: unknown,
  ): Promise<void> {
    const password = await this.services.dialogs.askText({
      title: this.text('textRangePassword'),
      text: '',
      cancelText: this.text('textCancel'),
      confirmText: this.text('textOk'),
      isSecret: true,
    })
    const editor = spreadsheetOf(this.services)
    // Only undefined means that the dialog was cancelled. An empty password is still passed to the
    // engine.
    if (password === undefined || !editor || !isCell(cell)) return reply(false, true)
    // An undefined result of the engine counts as a refusal.
    reply((await editor.zyl_unlockRange(password, cell)) ?? false)
  }

  /**
   * Asks the user to confirm an action. In a workbook, this includes the password of protected cells, and values that
   * break a validation rule.
   */
  protected override async onConfirmAction(
    kind: string,
    reply: (isConfirmed: boolean, isCancelled?: boolean) => void,
    data?: unknown,
  ): Promise<void> {
    // The two kinds that only workbooks have are handled here, and all others go to the shared
    // controller.
    if (kind === 'RangeUnlockConfirm') return this.askRangePassword(reply, data)
    if (kind !== 'ValidationConfirm') return super.onConfirmAction(kind, reply, data)
    // A rule without a style is treated like 'stop', whose answers don't include keeping the
    // invalid value.
    const style = textMember(data, 'style') ?? 'stop'
    const [keepsEditing = '', accepts = ''] = validationAnswers.get(style) ?? []
    const answer = await this.services.dialogs.ask({
      title: textMember(data, 'title') || this.text('notcriticalErrorTitle'),
      text: textMember(data, 'text') ?? '',
      answers: [{ text: this.text(keepsEditing), isBold: true }, { text: this.text(accepts) }],
    })
    // The meaning of true depends on the style: for 'stop' the input is discarded, and for
    // 'warning' it is accepted. False lets the user continue typing.
    reply(answer === 1)
  }
}

/**
 * Checks only that both members exist, not which values they have.
 */
function isCell(data: unknown): data is CellPosition {
  return typeof data === 'object' && data !== null && 'row' in data && 'column' in data
}

/**
 * Text keys of the two answers for each style of validation rule: continue typing, or what the style allows instead.
 */
const validationAnswers: ReadonlyMap<string, readonly [string, string]> = new Map([
  ['stop', ['textKeepTyping', 'textDiscardInput']],
  ['warning', ['textKeepTyping', 'textAcceptInput']],
  ['information', ['textKeepTyping', 'textOk']],
])
