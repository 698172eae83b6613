import * as icons from '@quasar/extras/material-icons'
import type { Plugin } from 'vite'

const imports = /(import|export)\s*\{([^}]*)\}\s*from\s*(['"])@quasar\/extras\/material-icons\3;?/g

/** Puts each drawing where it is used. As one module, the drawings of all pages would load with the first one. */
export function inlineIcons(): Plugin {
  return {
    name: 'inline-icons',
    apply: 'build',
    transform: {
      filter: { code: '@quasar/extras/material-icons' },
      handler: (code) => code.replace(imports, (_, kind: string, names: string) =>
        names.split(',').map((name) => name.trim()).filter(Boolean)
          .map((name) => `${kind === 'export' ? 'export ' : ''}const ${name} = ${JSON.stringify((icons as Record<string, string>)[name])};`)
          .join('')),
    },
  }
}
