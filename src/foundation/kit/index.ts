// Lists
export { useList, useWholeList, type List, type Page, type PageQuery } from './lists/useList'
export { default as ListTable } from './lists/ListTable.vue'
export { default as DataTable, type SortOrder } from './lists/DataTable.vue'
export { useSorting } from './lists/useSorting'
export { columnsOf, pair, RowNumber, TableGroup } from './lists/columns'
export { default as SearchBox } from './lists/SearchBox.vue'
export { anyOf } from './lists/anyOf'
export { default as SearchTexts } from './lists/SearchTexts.vue'
export { default as ListPager } from './lists/ListPager.vue'
export { default as RecordPicker } from './lists/RecordPicker.vue'
export { usePickerList } from './lists/usePickerList'
export { default as MenuButton } from './lists/MenuButton.vue'
export { default as EditButton } from './lists/EditButton.vue'
export { default as DeleteButton } from './lists/DeleteButton.vue'
export { default as CopyButton } from './lists/CopyButton.vue'
export { default as ChatList } from './lists/ChatList.vue'
export { default as SheetImport } from './lists/SheetImport.vue'
export { useRecordEditor } from './lists/useRecordEditor'
export { useReorder } from './lists/useReorder'
export { useExport } from './lists/useExport'
export { useCounted, type Counted } from './lists/useCounted'
export { default as CountedTag } from './lists/CountedTag.vue'
export { default as CountLink } from './lists/CountLink.vue'

// Details
export { useLoad, type Load } from './details/useLoad'
export { useRecord } from './details/useRecord'
export { together } from './details/together'
export { keepFresh } from './details/keepFresh'
export { keepLists } from './details/keepLists'
export { default as LoadBox } from './details/LoadBox.vue'
export { default as FailedState } from './details/FailedState.vue'
export { default as SidePanel } from './details/SidePanel.vue'
export { useSidePanel } from './details/useSidePanel'
export { default as DetailScreen } from './details/DetailScreen.vue'
export { default as DetailTabs, type DetailTab } from './details/DetailTabs.vue'
export { default as FactList } from './details/FactList.vue'
export { default as SectionTitle } from './details/SectionTitle.vue'
export { default as ExpandToggle } from './details/ExpandToggle.vue'
export { default as ClampedText } from './details/ClampedText.vue'
export { default as WhenSeen } from './details/WhenSeen.vue'
export { default as BranchTree } from './details/BranchTree.vue'
export { default as AppChart } from './details/AppChart.vue'
export { default as SvgIcon } from './details/SvgIcon.vue'
export { default as UserNameAvatar } from './details/UserNameAvatar.vue'
export { default as YearSelect } from './details/YearSelect.vue'

// Forms, dialogs and the lines of an editor
export { useSubmit, told, confirmed, mayDelete } from './forms/useSubmit'
export { mayLeave, mayDiscard, useUnsaved } from './forms/useUnsaved'
export { part, useJoined } from './forms/useJoined'
export { default as AppDialog } from './forms/AppDialog.vue'
export { default as FormDialog } from './forms/FormDialog.vue'
export { default as FormGrid } from './forms/FormGrid.vue'
export { default as EditorScreen } from './forms/EditorScreen.vue'
export { askText } from './forms/askText'
export { default as UserDialog } from './forms/UserDialog.vue'
export { default as HelpMark } from './forms/HelpMark.vue'
export { vTip } from './forms/tip'
export { default as OptionSelect } from './forms/OptionSelect.vue'
export { choices } from './forms/choices'
export { default as ToggleButtons } from './forms/ToggleButtons.vue'
export { default as CountrySelect } from './forms/CountrySelect.vue'
export { default as PeopleSelect } from './forms/PeopleSelect.vue'
export { default as NumberField } from './forms/NumberField.vue'
export { default as NoteField } from './forms/NoteField.vue'
export { default as DateField } from './forms/DateField.vue'
export { recentDays } from './forms/recentDays'
export { default as PeriodFields } from './forms/PeriodFields.vue'
export { default as DateRange } from './forms/DateRange.vue'
export { useCodeButton } from './forms/useCodeButton'
export { default as EditableText } from './forms/EditableText.vue'
export { default as StoredField } from './forms/StoredField.vue'
export { default as SuggestInput } from './forms/SuggestInput.vue'
export { default as TagEditor } from './forms/TagEditor.vue'
export { default as Editor } from './forms/Editor.vue'
export { default as ChatInput } from './forms/ChatInput.vue'
export { useLines, type Keyed } from './forms/useLines'

// What trade documents share
export { default as ExportSetDialog, type ExportSet } from './documents/ExportSetDialog.vue'
export { default as ExportMenu } from './documents/ExportMenu.vue'
export { type DocumentStat } from './documents/StatDialog.vue'
export { default as CreationTimeDialog } from './documents/CreationTimeDialog.vue'
export { default as NoteList } from './documents/NoteList.vue'
export { default as NoteDialog } from './documents/NoteDialog.vue'
export { default as ChangeLogDialog } from './documents/ChangeLogDialog.vue'
export { default as ApproverDialog } from './documents/ApproverDialog.vue'
export { default as MerchandisersDialog } from './documents/MerchandisersDialog.vue'
export { default as CostTable } from './documents/CostTable.vue'
export { default as UnitQuantity } from './documents/UnitQuantity.vue'
export { PackingColumns } from './documents/PackingColumns'
export { default as PackingTotals } from './documents/PackingTotals.vue'
export { default as TemplateDialog } from './documents/TemplateDialog.vue'

// Files, pictures, foreign markup, paper
export { default as FileDrop } from './files/FileDrop.vue'
export { default as PictureField } from './files/PictureField.vue'
export { default as FileCard, type StoredFile } from './files/FileCard.vue'
export { default as RenameFilesDialog } from './files/RenameFilesDialog.vue'
export { default as Thumbnail } from './files/Thumbnail.vue'
export { default as ImageMagnifier } from './files/ImageMagnifier.vue'
export { default as SafeHtml } from './files/SafeHtml.vue'
export { default as MarkedText } from './files/MarkedText.vue'
export { default as NoticeText } from './files/NoticeText.vue'
export { cleanHtml, type CleanOptions } from './files/cleanHtml'
export { inlineRules } from './files/inlineRules'
export { vPrint, printRegion, type PrintOptions } from './files/print'
export { saveRegion } from './files/saveRegion'
export { usePhoneUpload } from './files/usePhoneUpload'

// Look-up lists, uploads and downloads
export * from '../server/options'
export {
  upload2oss,
  multipartUpload,
  uploadFile,
  storeFile,
  delOssFile,
  type UploadResult,
  type UploadType,
} from '../server/uploads'
export { savingURLs, lookingFile, isBrowserSupport, isOfficeappSupport, exportDownload } from '../server/files'
export { openWithBowser } from '../server/openWithBowser'

// Mechanics
export { focusCell, focusFirst } from './mechanics/focus'
export { lazy, lazyDialog, promised, isBuilt } from './mechanics/lazy'
export { useLatest } from './mechanics/useLatest'
export {
  vContextmeun,
  openContextMenu,
  closeContextMenu,
  type MenuItem,
  type MenuOptions,
} from './mechanics/contextMenu'
export { vDatalazyload, vFocus, vPasteImage } from './mechanics/directives'
export { windowSize, type Size } from './mechanics/windowSize'
