import dayjs from 'dayjs'
import { Jodit } from 'jodit'
import { isZh, t } from '../../i18n'
import { editPicture } from './editPicture'

type Settings = NonNullable<Parameters<typeof Jodit.make>[1]>

/** The CSS value in the letter → the name in the menu (untranslated). */
const fonts = {
  'Microsoft YaHei,Helvetica Neue,PingFang SC,sans-serif': 'Microsoft YaHei',
  'PingFang SC,Microsoft YaHei,sans-serif': 'PingFang SC',
  'simsun,serif': '宋体',
  "'黑体'": '黑体',
  "'仿宋'": '仿宋',
  "'楷体'": '楷体',
  "'隶书'": '隶书',
  "'幼圆'": '幼圆',
  'andale mono,times': 'Andale Mono',
  'arial,helvetica,sans-serif': 'Arial',
  'arial black,avant garde': 'Arial Black',
  'book antiqua,palatino': 'Book Antiqua',
  'comic sans ms,sans-serif': 'Comic Sans MS',
  'courier new,courier': 'Courier New',
  'georgia,palatino': 'Georgia',
  'helvetica': 'Helvetica',
  'impact,chicago': 'Impact',
  'symbol': 'Symbol',
  'tahoma,arial,helvetica,sans-serif': 'Tahoma',
  'terminal,monaco': 'Terminal',
  'times new roman,times': 'Times New Roman',
  'trebuchet ms,geneva': 'Trebuchet MS',
  'verdana,geneva': 'Verdana',
  'webdings': 'Webdings',
  'wingdings,zapf dingbats': 'Wingdings',
} // prettier-ignore

const sizes = Array.from({ length: 15 }, (_, index) => 12 + index * 2)

const dateFormats = ['YYYY-MM-DD', 'YYYY-MM-DD HH:mm', 'MMMM D, YYYY', 'HH:mm']

/** Replaced by the recipient's name when the letter is sent. */
const nameVariable = `{${t('客户名')}}`

const buttons = [
  'bianliang', 'copyformat', 'source', 'undo', 'redo', 'bold', 'italic', 'underline', 'strikethrough',
  'left', 'center', 'right', 'justify', 'paragraph', 'fontsize', 'font', 'newdocument', 'indent', 'outdent',
  'lineHeight', 'ul', 'ol', 'brush', 'eraser', 'hr', 'moment', 'link', 'image', 'video', 'table', 'paste',
] // prettier-ignore

/**
 * The styles of the editor's page. Only those that every mail program has, too: pasted text that looks like this page gets no
 * styles of its own in the letter.
 */
const pageStyle = `
  html { height: 100% }
  body { box-sizing: border-box; min-height: 100%; margin: 0; padding: 12px 16px; outline: none; overflow-wrap: break-word;
    color: #1d2738; font: 14px/1.6 'Microsoft YaHei', 'Helvetica Neue', 'PingFang SC', sans-serif }
  img { max-width: 100% }`

export type UploadPicture = (picture: File) => Promise<string>

const { popup: insertTable } = Jodit.defaultOptions.controls.table as {
  popup: (editor: Jodit, current: unknown, close: () => void, button: unknown) => unknown
}

/** Adds an empty line below a new table, which has replaced the line of the cursor: the user couldn't write below the table. */
function addLineBelowTable(editor: Jodit) {
  const table = editor.s.current()?.parentElement?.closest('table')
  if (!table || table.nextElementSibling?.matches('p, div:not([class])')) return
  const line = editor.createInside.div()
  line.append(editor.createInside.element('br'))
  table.after(line)
  editor.synchronizeValues()
}

/** Whether every mail program shows the file within a text. */
const isPicture = ({ type }: File) => /^image\/(png|jpeg|gif|webp|bmp)$/.test(type)

/** `upload` stores a picture and gives its address; `takeFiles` gets the dropped files that aren't pictures. */
export function editorSettings(upload: UploadPicture, takeFiles: (files: File[]) => void): Settings {
  return {
    language: isZh ? 'zh_cn' : 'en',
    iframe: true,
    // Firefox puts the caret into a new editor, which would then take the focus from the field that the user is typing in.
    events: { afterInit: (editor: Jodit) => editor.s.sel?.removeAllRanges() },
    iframeStyle: pageStyle,
    iframeTitle: t('正文'),
    // Tab leads to the text as to any other field.
    tabIndex: 0,
    // Not `p`: mail programs add margins to paragraphs.
    enter: 'div',
    height: '100%',
    minHeight: 0,
    minWidth: 0,
    toolbarAdaptive: false,
    toolbarButtonSize: 'small',
    buttons,
    showCharsCounter: false,
    showWordsCounter: false,
    showXPathInStatusbar: false,
    statusbar: false,
    allowResizeY: false,
    hidePoweredByJodit: true,
    colorPickerDefaultTab: 'color',
    // Without this border, mail programs show tables without lines.
    createAttributes: { table: { border: 1, style: 'width:100%;border-collapse:collapse' } },
    disablePlugins:
      // `paste-storage` would take Ctrl+Shift+V, which pastes text without its styles.
      'ai-assistant,speech-recognize,about,mobile,file,sticky,xpath,stat,paste-storage,add-new-line,' +
      // The browser itself does these better: it keeps spaces, lines and styles as the user expects.
      'backspace,enter,bold,clipboard,drag-and-drop,key-arrow-outside',
    link: { modeClassName: false, noFollowCheckbox: false },
    // Our own code has cleaned all markup before the editor gets it. The editor must not change a letter's markup any further.
    cleanHTML: {
      collapseEmptyValueToEmptyString: true,
      removeEmptyElements: false,
      fillEmptyParagraph: false,
      replaceOldTags: false,
      replaceNBSP: false,
      // Undo counts the invisible characters behind pictures and links to find the cursor's place: keep them.
      disableCleanFilter: new Set(['removeInvTextNodes']),
    },
    // A `br` isn't excluded: it goes into the `div` of its line. Beside that `div` it would be one more line.
    wrapNodes: { exclude: new Set(['hr', 'style']) },
    // The editor's own processing of pasted markup would run scripts in it.
    processPasteHTML: false,
    processPasteFromWord: false,
    askBeforePasteHTML: false,
    askBeforePasteFromWord: false,
    defaultActionOnPaste: 'insert_as_html',
    // The other source editor would be loaded from a foreign server.
    sourceEditor: 'area',
    beautifyHTML: false,
    controls: {
      bianliang: {
        text: nameVariable,
        tooltip: t('点击按钮会插入此变量，当群发单显或者收件人有且只有一个的时候，正文会将此变量替换成收件人姓名'),
        exec: (editor: Jodit) => editor.s.insertHTML(nameVariable),
      },
      newdocument: {
        icon: 'file',
        tooltip: t('新建文档'),
        exec: (editor: Jodit) => void (editor.value = ''),
      },
      moment: {
        text: t('日期'),
        tooltip: t('插入日期时间'),
        list: Object.fromEntries(dateFormats.map((format) => [format, format])),
        childTemplate: (_editor: unknown, format: string) => dayjs().format(format),
        exec: (editor: Jodit, _current: unknown, { control }: { control: { args?: unknown[] } }) => {
          editor.s.insertHTML(dayjs().format(String(control.args?.[0] ?? dateFormats[0])))
        },
      },
      paste: { command: 'pasteClipboard', exec: undefined, list: undefined },
      link: { command: 'openLinkDialog', popup: undefined },
      table: {
        popup: (editor: Jodit, current: unknown, close: () => void, button: unknown) =>
          insertTable(editor, current, () => (addLineBelowTable(editor), close()), button),
      },
      // Without `atom`, the editor would add its own sizes and fonts to these lists.
      fontsize: { list: Jodit.atom(sizes) },
      font: { list: Jodit.atom(fonts) },
    },
    popup: {
      img: [
        ...(Jodit.defaultOptions.popup.img as object[]),
        {
          name: 'editpicture',
          icon: 'crop',
          tooltip: t('裁剪或缩放图片'),
          exec: (editor: Jodit, picture: HTMLImageElement) => void editPicture(editor, picture, upload),
        },
      ],
    },
    imageDefaultWidth: null,
    // Puts pictures into the letter by their local addresses; they are uploaded later from there.
    uploader: {
      url: 'store',
      customUploadFunction: async (form: FormData) => {
        const files = [...form.values()].filter((value): value is File => value instanceof File)
        const pictures = files.filter(isPicture).map((file) => URL.createObjectURL(file))
        takeFiles(files.filter((file) => !isPicture(file)))
        return { success: true, data: { baseurl: '', files: pictures, isImages: pictures.map(() => true) } }
      },
    },
  } as unknown as Settings
}
