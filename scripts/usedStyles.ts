import { createHash } from 'node:crypto'
import type { Plugin } from 'vite'

/** Leaves out the styles that no program names: the framework has some for all of its components, colours and gaps. */
export const usedStyles: Plugin = {
  name: 'used-styles',
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle = {} }) {
      const code = Object.values(bundle).map((file) => (file.type === 'chunk' ? file.code : '')).join('\n')
      const baseOf = (name: string) => name.split(/--|__/)[0]!
      const names = new Set(code.match(/[\w-]+/g)?.map(baseOf))
      const words = new Set(code.match(/(?<=[`'"])[\w-]+(?=[`'"])/g))
      const beginnings = [...new Set(code.match(/[\w-]+-(?=\$\{|[`'"])/g))]

      /** A name may be put together, as text-red of a colour and q-radio of a type; what follows -- and __ always may. */
      const isNamed = (name: string) => {
        const base = baseOf(name)
        return names.has(base) || beginnings.some((beginning) => base.startsWith(beginning) && words.has(base.slice(beginning.length)))
      }
      const applies = (selector: string) => Array.from(selector.replace(/:not\([^)]*\)/g, '').matchAll(/\.([\w-]+)/g)).every(([, name]) => isNamed(name!))

      for (const file of Object.values(bundle)) {
        if (file.type !== 'asset' || !html.includes(file.fileName) || !file.fileName.endsWith('.css')) continue
        file.source = String(file.source).replace(/([^{}@;]+)(\{[^{}]*\})/g, (_, selectors: string, style: string) => {
          const used = selectors.split(/,(?![^(]*\))/).filter(applies)
          return used.length ? used.join(',') + style : ''
        }).replace(/@media[^{}]*\{\}/g, '')
        // Browsers keep a file for good, and its name doesn't know of this.
        html = html.replace(file.fileName, `$&?${createHash('sha256').update(file.source).digest('hex').slice(0, 8)}`)
      }
      return html
    },
  },
}
