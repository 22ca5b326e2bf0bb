import dayjs from 'dayjs'
import { Jodit } from 'jodit'
import { isZh, t } from '../../i18n'
import { editPicture } from './editPicture'

type Settings = NonNullable<Parameters<typeof Jodit.make>[1]>

/** The value as it is written into the letter, then the name that is shown (untranslated). */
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

const moments = ['YYYY-MM-DD', 'YYYY-MM-DD HH:mm', 'MMMM D, YYYY', 'HH:mm']

/** Stands for the recipient's name until the letter is sent. */
const variable = `{${t('客户名')}}`

const buttons = [
  'bianliang', 'copyformat', 'source', 'undo', 'redo', 'bold', 'italic', 'underline', 'strikethrough',
  'left', 'center', 'right', 'justify', 'paragraph', 'fontsize', 'font', 'newdocument', 'indent', 'outdent',
  'lineHeight', 'ul', 'ol', 'brush', 'eraser', 'hr', 'moment', 'link', 'image', 'video', 'table', 'paste',
] // prettier-ignore

/** Only what every mail program does likewise: looks that a paste shares with this page are left out of the letter. */
const page = `
  html { height: 100% }
  body { box-sizing: border-box; min-height: 100%; margin: 0; padding: 12px 16px; outline: none; overflow-wrap: break-word;
    color: #1d2738; font: 14px/1.6 'Microsoft YaHei', 'Helvetica Neue', 'PingFang SC', sans-serif }
  img { max-width: 100% }`

export type UploadPicture = (picture: File) => Promise<string>

const { popup: insertTable } = Jodit.defaultOptions.controls.table as {
  popup: (editor: Jodit, current: unknown, close: () => void, button: unknown) => unknown
}

/** The line that a new table takes comes back below it, or nobody could go on there. */
function writeBelow(editor: Jodit) {
  const table = editor.s.current()?.parentElement?.closest('table')
  if (!table || table.nextElementSibling?.matches('p, div:not([class])')) return
  const line = editor.createInside.div()
  line.append(editor.createInside.element('br'))
  table.after(line)
  editor.synchronizeValues()
}

/** What every mail program shows within a text. */
const isPicture = ({ type }: File) => /^image\/(png|jpeg|gif|webp|bmp)$/.test(type)

/**
 * The same for all editors and users. `upload` gives the address under which a picture is stored; `takeFiles` gets what is
 * no picture.
 */
export function editorSettings(upload: UploadPicture, takeFiles: (files: File[]) => void): Settings {
  return {
    language: isZh ? 'zh_cn' : 'en',
    iframe: true,
    iframeStyle: page,
    iframeTitle: t('正文'),
    // The keyboard reaches the text like any other field.
    tabIndex: 0,
    // Mail programs put room of their own around paragraphs: a line is a line, as it is written here.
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
    // Without a border of their own, tables have no lines.
    createAttributes: { table: { border: 1, style: 'width:100%;border-collapse:collapse' } },
    // Of these, the storage takes Ctrl+Shift+V, by which text comes without its looks.
    disablePlugins:
      'ai-assistant,speech-recognize,about,mobile,file,sticky,xpath,stat,paste-storage,add-new-line,' +
      // The browser does these as any writing program: blanks, lines and looks stay as they are meant.
      'backspace,enter,bold,clipboard,drag-and-drop,key-arrow-outside',
    link: { modeClassName: false, noFollowCheckbox: false },
    // Everything that enters has been cleaned by us; letters must keep their markup otherwise.
    cleanHTML: {
      collapseEmptyValueToEmptyString: true,
      removeEmptyElements: false,
      fillEmptyParagraph: false,
      replaceOldTags: false,
      replaceNBSP: false,
      // Undo finds the cursor's place by counting the invisible signs behind pictures and links, too.
      disableCleanFilter: new Set(['removeInvTextNodes']),
    },
    // Breaks belong to the lines that get a block: on their own they would be further lines.
    wrapNodes: { exclude: new Set(['hr', 'style']) },
    // The editor's own way with foreign markup would run it.
    processPasteHTML: false,
    processPasteFromWord: false,
    askBeforePasteHTML: false,
    askBeforePasteFromWord: false,
    defaultActionOnPaste: 'insert_as_html',
    // Its other editor for markup would come from somebody else's server.
    sourceEditor: 'area',
    beautifyHTML: false,
    controls: {
      bianliang: {
        text: variable,
        tooltip: t('点击按钮会插入此变量，当群发单显或者收件人有且只有一个的时候，正文会将此变量替换成收件人姓名'),
        exec: (editor: Jodit) => editor.s.insertHTML(variable),
      },
      newdocument: {
        icon: 'file',
        tooltip: t('新建文档'),
        exec: (editor: Jodit) => void (editor.value = ''),
      },
      moment: {
        text: t('日期'),
        tooltip: t('插入日期时间'),
        list: Object.fromEntries(moments.map((form) => [form, form])),
        childTemplate: (_editor: unknown, form: string) => dayjs().format(form),
        exec: (editor: Jodit, _current: unknown, { control }: { control: { args?: unknown[] } }) => {
          editor.s.insertHTML(dayjs().format(String(control.args?.[0] ?? moments[0])))
        },
      },
      paste: { exec: (editor: Jodit) => editor.execCommand('pasteClipboard'), list: undefined },
      link: { command: 'openLinkDialog', popup: undefined },
      table: {
        popup: (editor: Jodit, current: unknown, close: () => void, button: unknown) =>
          insertTable(editor, current, () => (writeBelow(editor), close()), button),
      },
      // Plain lists would be joined with the editor's own.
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
    // It puts them in as they are; they are stored from there.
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
