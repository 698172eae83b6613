import { quasar, transformAssetUrls } from '@quasar/vite-plugin'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'
import { inlineIcons } from './scripts/inlineIcons.ts'
import { swapBuild } from './scripts/swapBuild.ts'
import { usedStyles } from './scripts/usedStyles.ts'

/** What index.html shows at the start doesn't wait for the app's styles. */
const stylesLast: Plugin = {
  name: 'styles-last',
  transformIndexHtml: { order: 'post', handler: (html) => html.replace(/\n *(<link rel="stylesheet".*>)([^]*)(?=<\/body>)/, '$2  $1\n  ') },
}

/** A file for each step of a visit, in place of a hundred small ones: a page then needs little more than its own. */
const steps = [
  { name: 'start', test: /src.(main|shell.LoginPage)/ },
  // With all that an open till may need after a release has taken its files away, and the menus, which open without a connection.
  { name: 'home', test: /src.(shell.(ManageLayout|HomePage|StoreSwitchPage|MenuPage|AccountPage|signInAgain)|device.(paper|scanner|ScannerView|codeDetector)|shared.credentials|(pages.\w+.|shell.)?routes)/ },
  { name: 'blocks', test: /src.(blocks.(?!pickers|sanitize|report)|store)/ },
  { name: 'counter', test: /src.(components.(till|checkout|print|member)|blocks.pickers)/ },
]

export default defineConfig({
  // Whoever loads the plugin before the build begins, as the benchmark does, would keep comments: fields with one at their top lose their labels.
  plugins: [vue({ template: { transformAssetUrls, compilerOptions: { comments: false } } }), quasar(), inlineIcons(), usedStyles, stylesLast, swapBuild],
  build: {
    target: 'chrome87',
    assetsInlineLimit: 2048,
    // A page's own styles, loaded later, would stand before the app's and lose to them.
    cssCodeSplit: false,
    modulePreload: { polyfill: false },
    reportCompressedSize: false,
    rolldownOptions: { checks: { bundlerTimings: false }, output: { codeSplitting: { groups: steps } } },
  },
})
