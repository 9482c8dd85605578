#include "assets/delivery/DescribeDelivery.h"

#include "assets/delivery/ahead/AheadSettings.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/files/EncryptMgr.h"
#include "assets/delivery/files/PackagedFiles.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/delivery/startup/ReportMgr.h"
#include "assets/delivery/startup/WebGLLoader.h"
#include "assets/delivery/tables/StringPool.h"

namespace client {

void DescribeDelivery() {
    EncryptMgr::Describe();
    PackagedFiles::Describe();
    ReportMgr::Describe();
    StringPool::Describe();
    WebGLBaseResSetting::Describe();
    WebGLBundleCache::Describe();
    WebGLLoadUtility::Describe();
    WebGLLoader::Describe();
    WebGLMemory::Describe();
    WebGLStealDownloadSetting::Describe();
    WebGLStealLoadSetting::Describe();
    WebGLStringPoolSetting::Describe();
    WebGLXinshouAssets::Describe();
}

}    // namespace client
