#include "assets/delivery/DescribeDelivery.h"

#include "assets/delivery/AheadSettings.h"
#include "assets/delivery/EncryptMgr.h"
#include "assets/delivery/PackagedFiles.h"
#include "assets/delivery/ReportMgr.h"
#include "assets/delivery/StringPool.h"
#include "assets/delivery/WebGLBaseRes.h"
#include "assets/delivery/WebGLBundleCache.h"
#include "assets/delivery/WebGLLoadUtility.h"
#include "assets/delivery/WebGLLoader.h"
#include "assets/delivery/WebGLMemory.h"
#include "assets/delivery/WebGLSharedBuffers.h"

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
    WebGLSharedBuffers::Describe();
    WebGLStealDownloadSetting::Describe();
    WebGLStealLoadSetting::Describe();
    WebGLStringPoolSetting::Describe();
    WebGLXinshouAssets::Describe();
}

}    // namespace client
