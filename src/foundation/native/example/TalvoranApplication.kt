package com.talvoran.mobile

import android.app.Application
import android.content.BroadcastReceiver
import android.content.Context
import android.content.Intent
import android.content.IntentFilter
import android.os.Build
import android.system.Os
import android.webkit.WebView
import com.facebook.react.PackageList
import com.facebook.react.ReactApplication
import com.facebook.react.ReactHost
import com.facebook.react.ReactNativeApplicationEntryPoint.loadReactNative
import com.facebook.react.defaults.DefaultReactHost.getDefaultReactHost
import com.facebook.react.modules.network.OkHttpClientProvider
import java.io.File

/** Runs in both processes, each of which has its own React Native runtime and its own bundle. */
class TalvoranApplication : Application(), ReactApplication {
    // Application.getProcessName() needs Android 9.
    private val isKeyboardProcess by lazy {
        File("/proc/self/cmdline").readText().trimEnd('\u0000').endsWith(":keyboard")
    }

    override val reactHost: ReactHost by lazy {
        getDefaultReactHost(
            context = applicationContext,
            packageList = PackageList(this).packages + TalvoranPackage(),
            // React Native finds the images by their resource names only if the bundle is an asset.
            jsBundleAssetPath =
                if (isKeyboardProcess) "keyboard.android.bundle" else "main.android.bundle",
            useDevSupport = false
        )
    }

    override fun onCreate() {
        super.onCreate()
        // React Native's requests use WebView's cookies, and two processes can't share its folder.
        if (isKeyboardProcess && Build.VERSION.SDK_INT >= 28) {
            WebView.setDataDirectorySuffix("keyboard")
        }
        // A client without a cache, because a cache would keep the user's account and dictionary on
        // the device after the sign-out.
        OkHttpClientProvider.setOkHttpClientFactory {
            OkHttpClientProvider.createClientBuilder().build()
        }
        // FileSystemModule is written in C++, and reads these folders from the environment.
        Os.setenv("TALVORAN_FILES", filesDir.path, true)
        Os.setenv("TALVORAN_CACHE", cacheDir.path, true)
        loadReactNative(this)
        registerReceiver(timeZoneReceiver, IntentFilter(Intent.ACTION_TIMEZONE_CHANGED))
    }

    private val timeZoneReceiver = object : BroadcastReceiver() {
        override fun onReceive(context: Context, intent: Intent) = resetTimeZone()
    }

    /** Implemented in OnLoad.cpp. */
    private external fun resetTimeZone()
}
