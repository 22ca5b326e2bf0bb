// Lists
export { useList, useWholeList, type List, type Page, type PageQuery } from './useList'
export { default as ListTable } from './ListTable.vue'
export { default as DataTable, type SortOrder } from './DataTable.vue'
export { columnsOf, TableGroup } from './columns'
export { default as SearchBox } from './SearchBox.vue'
export { default as ListPager } from './ListPager.vue'
export { default as RecordPicker } from './RecordPicker.vue'
export { usePickerList } from './usePickerList'
export { default as MenuButton } from './MenuButton.vue'
export { default as SheetImport } from './SheetImport.vue'
export { useRecordEditor } from './useRecordEditor'
export { useReorder } from './useReorder'
export { default as ExportColumns } from './ExportColumns.vue'
export { useExport } from './useExport'

// Details
export { useLoad, type Load } from './useLoad'
export { default as LoadBox } from './LoadBox.vue'
export { default as FailedState } from './FailedState.vue'
export { default as SidePanel } from './SidePanel.vue'
export { useSidePanel } from './useSidePanel'
export { default as DetailTabs, type DetailTab } from './DetailTabs.vue'
export { default as FactList } from './FactList.vue'
export { default as SectionTitle } from './SectionTitle.vue'
export { default as ExpandToggle } from './ExpandToggle.vue'
export { default as ClampedText } from './ClampedText.vue'
export { default as WhenSeen } from './WhenSeen.vue'
export { default as BranchTree } from './BranchTree.vue'
export { default as AppChart } from './AppChart.vue'
export { default as SvgIcon } from './SvgIcon.vue'
export { default as UserNameAvatar } from './UserNameAvatar.vue'
export { default as NoteList } from './NoteList.vue'
export { default as NoteDialog } from './NoteDialog.vue'
export { default as ChangeLogDialog } from './ChangeLogDialog.vue'
export { default as YearSelect } from './YearSelect.vue'

// Forms and dialogs
export { useSubmit, told, confirmed, mayDelete } from './useSubmit'
export { useUnsaved } from './useUnsaved'
export { default as AppDialog } from './AppDialog.vue'
export { default as FormDialog } from './FormDialog.vue'
export { default as FormGrid } from './FormGrid.vue'
export { default as EditorScreen } from './EditorScreen.vue'
export { askText } from './askText'
export { default as ApproverDialog } from './ApproverDialog.vue'
export { default as UserDialog } from './UserDialog.vue'
export { default as MerchandisersDialog } from './MerchandisersDialog.vue'
export { default as HelpMark } from './HelpMark.vue'
export { default as OptionSelect } from './OptionSelect.vue'
export { default as NumberField } from './NumberField.vue'
export { default as NoteField } from './NoteField.vue'
export { default as DateField } from './DateField.vue'
export * from '../server/options'
export { useCodeButton } from './useCodeButton'
export { default as EditableText } from './EditableText.vue'
export { default as TagEditor } from './TagEditor.vue'
export { default as Editor } from './Editor.vue'

// Lines of an editor
export { useLines, type Keyed } from './useLines'
export { default as CostTable } from './CostTable.vue'
export { default as UnitQuantity } from './UnitQuantity.vue'
export { default as PackingTotals } from './PackingTotals.vue'

// Files, pictures, foreign markup, paper
export { default as FileDrop } from './FileDrop.vue'
export { default as PictureField } from './PictureField.vue'
export { default as FileCard, type StoredFile } from './FileCard.vue'
export { default as RenameFilesDialog } from './RenameFilesDialog.vue'
export { default as Thumbnail } from './Thumbnail.vue'
export { default as ImageMagnifier } from './ImageMagnifier.vue'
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
export { default as SafeHtml } from './SafeHtml.vue'
export { default as NoticeText } from './NoticeText.vue'
export { cleanHtml, type CleanOptions } from './cleanHtml'
export { inlineRules } from './inlineRules'
export { vPrint, printRegion, type PrintOptions } from './print'
export { saveRegion } from './saveRegion'
export { default as TemplateDialog } from './TemplateDialog.vue'
export { usePhoneUpload } from './usePhoneUpload'

// Mechanics
export { lazy, lazyDialog, promised, isBuilt } from './lazy'
export { useLatest } from './useLatest'
export { vContextmeun, openContextMenu, closeContextMenu, type MenuItem, type MenuOptions } from './contextMenu'
export { vDatalazyload, vFocus, vPasteImage } from './directives'
export { windowSize, type Size } from './windowSize'
