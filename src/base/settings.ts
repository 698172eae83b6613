// What differs between deployments. Each value comes from the build's environment; .env holds those of the local server.
const env = import.meta.env

export const settings = {
  /** Address of the application server, without a slash at its end. */
  server: env.VITE_SERVER as string,
  updateServer: env.VITE_UPDATE_SERVER as string,
  /** Known to the server: part of the sign-in signature and of the update check. */
  appId: env.VITE_APP_ID as string,
  loginBackground: env.VITE_LOGIN_BACKGROUND as string,
  loginLogo: env.VITE_LOGIN_LOGO as string,
  /** Application ids of the editions that run several stores. */
  chainStoreEditions: list(env.VITE_CHAIN_STORE_EDITIONS),
  /** Those that sell fuel. */
  oilEditions: list(env.VITE_OIL_EDITIONS),
  /** Where the server reaches the cloud printers of the stores. */
  cloudPrinterService: env.VITE_CLOUD_PRINTER_SERVICE as string | undefined,
  /** Stands behind the store's name in the window title. */
  siteName: env.VITE_SITE_NAME as string,
  mapScript: env.VITE_MAP_SCRIPT as string | undefined,
  mapService: env.VITE_MAP_SERVICE as string | undefined,
  mapSigningKey: env.VITE_MAP_SIGNING_KEY as string | undefined,
  testPrinterAddress: env.VITE_TEST_PRINTER_ADDRESS as string | undefined,
}

function list(value: unknown) {
  return String(value ?? '').split(',').filter(Boolean)
}
