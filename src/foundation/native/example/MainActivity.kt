package com.talvoran.mobile

import android.os.Bundle
import com.facebook.react.ReactActivity
import com.facebook.react.ReactActivityDelegate
import com.facebook.react.defaults.DefaultNewArchitectureEntryPoint.fabricEnabled
import com.facebook.react.defaults.DefaultReactActivityDelegate
import com.swmansion.rnscreens.fragment.restoration.RNScreensFragmentFactory

class MainActivity : ReactActivity() {
    override fun getMainComponentName(): String = "talvoran"

    override fun createReactActivityDelegate(): ReactActivityDelegate =
        DefaultReactActivityDelegate(this, mainComponentName, fabricEnabled)

    override fun onCreate(savedInstanceState: Bundle?) {
        // Without this factory, the app crashes when Android restores the activity.
        supportFragmentManager.fragmentFactory = RNScreensFragmentFactory()
        // Android may destroy a finished activity only after the next one has started. Without this
        // call, both activities would then show the app, with the same runtime.
        latest?.reactDelegate?.unloadApp()
        latest = this
        super.onCreate(savedInstanceState)
    }

    override fun onDestroy() {
        super.onDestroy()
        if (latest === this) latest = null
    }

    private companion object {
        var latest: MainActivity? = null
    }
}
