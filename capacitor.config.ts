import type { CapacitorConfig } from '@capacitor/cli';

/** What the phones' shells and the desktop window are built with. Keys and passwords come from the environment. */
const config: CapacitorConfig = {
  appId: process.env['VESK_APP_ID'] ?? 'com.example.vesk',
  appName: 'Vesk',
  webDir: 'www',
  server: {
    hostname: 'localhost',
    iosScheme: 'vesk',
    androidScheme: 'https',
    // Hubs, their pictures and their streams are reached over plain HTTP in the home's own network.
    cleartext: true,
  },
  android: {
    allowMixedContent: true,
    buildOptions: {
      keystorePath: '../my-release-key.keystore',
      keystorePassword: process.env['VESK_KEYSTORE_PASSWORD'],
      keystoreAlias: 'alias_name',
      keystoreAliasPassword: process.env['VESK_KEYSTORE_PASSWORD'],
      releaseType: 'APK',
      signingType: 'apksigner',
    },
  },
  cordova: {
    preferences: {
      ScrollEnabled: 'false',
      'android-minSdkVersion': '21',
      'android-compileSdkVersion': '35',
      'android-targetSdkVersion': '35',
      BackupWebStorage: 'none',
      AllowInlineMediaPlayback: 'true',
    },
  },
  plugins: {
    SplashScreen: { launchShowDuration: 0, launchAutoHide: true },
    FirebaseMessaging: { presentationOptions: ['alert', 'badge', 'sound', 'criticalAlert'] },
  },
};

export default config;
