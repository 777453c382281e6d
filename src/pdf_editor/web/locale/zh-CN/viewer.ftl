# Texts of the PDF library's components

pdfjs-page-landmark =
    .aria-label = 第 { $page } 页
pdfjs-text-annotation-type =
    .alt = [{ $type } 批注]
pdfjs-annotation-date-time-string = { DATETIME($dateObj, dateStyle: "short", timeStyle: "medium") }

pdfjs-free-text2 =
    .aria-label = 文字编辑框
    .default-content = 输入文字…
pdfjs-editor-ink-editor =
    .aria-label = 手绘编辑框
pdfjs-editor-highlight-editor =
    .aria-label = 高亮编辑框
pdfjs-editor-stamp-editor =
    .aria-label = 图片编辑框

pdfjs-editor-freetext-added-alert = 已添加文字
pdfjs-editor-ink-added-alert = 已添加手绘
pdfjs-editor-highlight-added-alert = 已添加高亮
pdfjs-editor-stamp-added-alert = 已添加图片

pdfjs-editor-remove-freetext-button =
    .title = 删除文字
pdfjs-editor-remove-ink-button =
    .title = 删除手绘
pdfjs-editor-remove-highlight-button =
    .title = 删除高亮
pdfjs-editor-remove-stamp-button =
    .title = 删除图片

pdfjs-editor-resizer-top-left =
    .aria-label = 左上角：调整大小
pdfjs-editor-resizer-top-middle =
    .aria-label = 上边：调整大小
pdfjs-editor-resizer-top-right =
    .aria-label = 右上角：调整大小
pdfjs-editor-resizer-middle-right =
    .aria-label = 右边：调整大小
pdfjs-editor-resizer-bottom-right =
    .aria-label = 右下角：调整大小
pdfjs-editor-resizer-bottom-middle =
    .aria-label = 下边：调整大小
pdfjs-editor-resizer-bottom-left =
    .aria-label = 左下角：调整大小
pdfjs-editor-resizer-middle-left =
    .aria-label = 左边：调整大小

pdfjs-editor-color-picker-free-text-input =
    .title = 更改文字颜色
pdfjs-editor-color-picker-ink-input =
    .title = 更改画笔颜色
pdfjs-editor-colorpicker-button =
    .title = 更改颜色
pdfjs-editor-colorpicker-dropdown =
    .aria-label = 颜色选择
pdfjs-editor-colorpicker-yellow =
    .title = 黄色
pdfjs-editor-colorpicker-green =
    .title = 绿色
pdfjs-editor-colorpicker-blue =
    .title = 蓝色
pdfjs-editor-colorpicker-pink =
    .title = 粉色
pdfjs-editor-colorpicker-red =
    .title = 红色

pdfjs-editor-alt-text-button =
    .aria-label = 替代文字
pdfjs-editor-alt-text-button-label = 替代文字
pdfjs-editor-alt-text-edit-button =
    .aria-label = 编辑替代文字
